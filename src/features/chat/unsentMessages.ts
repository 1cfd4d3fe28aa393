import { prefs } from '@/platform/prefs'
import { conversationKey } from './chatDrafts'
import type { ChatHistory } from './history'
import type { OpenedChat } from './openedChat'
import { holdsUserText } from './timeline'

const report = (error: unknown) => console.debug('未送达消息的备份失败：', error)

/**
 * Keeps messages while they are on their way. Should the chat or the app be closed before an answer, nobody knows
 * whether the service has them: a later opening finds out and gives back what was lost.
 */
export function keepUnsentMessages(chat: OpenedChat, history: ChatHistory) {
  const key = conversationKey('chat_unsent_messages_v1', chat.agentId)
  const read = async () => (await prefs.readTextList(await key)) ?? []
  let last: Promise<void> = Promise.resolve()

  /** One change after the other, so that none undoes another. */
  function change(edit: (texts: readonly string[]) => string[]): Promise<void> {
    const step = async () => {
      const texts = edit(await read())
      await (texts.length > 0 ? prefs.write(await key, texts) : prefs.remove(await key))
    }
    last = last.then(step).catch(report)
    return last
  }
  const readNewest = () => last.then(read)

  const isLost = (text: string) => !holdsUserText(chat.state.get().messages, text)
  const isReady = () => chat.page.alive && chat.state.get().status === 'success' && !chat.state.get().busy

  return {
    remember: (text: string) => change((texts) => [...texts, text]),
    forget: (text: string) => change((texts) => texts.filter((kept) => kept !== text)),
    hasAny: async (): Promise<boolean> => (await readNewest()).length > 0,

    /** For a chat that waits for no reply. */
    async recover(): Promise<void> {
      try {
        const texts = await readNewest()
        // A reply may have ended after the timeline was loaded: then its message stands there only now.
        if (isReady() && texts.some(isLost)) await history.reloadMessages()
        if (!isReady()) return
        for (const text of texts.toReversed()) if (isLost(text)) chat.returnText(text)
        await change((now) => now.filter((text) => !texts.includes(text)))
      } catch (error) {
        report(error)
      }
    },
  }
}

export type UnsentMessages = ReturnType<typeof keepUnsentMessages>
