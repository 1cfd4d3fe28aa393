import { prefs } from '@/platform/prefs'
import { conversationKey } from './chatDrafts'
import type { ChatHistory } from './history'
import type { OpenedChat } from './openedChat'
import { countUserTexts, holdsUserText } from './timeline'

const report = (error: unknown) => console.debug('未送达消息的备份失败：', error)

/** Texts on the device. One change comes after the other, so that none undoes another. */
function keepTexts(name: string, agentId: string) {
  const key = conversationKey(name, agentId)
  const readNow = async () => (await prefs.readTextList(await key)) ?? []
  let last: Promise<void> = Promise.resolve()
  return {
    read: () => last.then(readNow),
    change(edit: (texts: readonly string[]) => string[]): Promise<void> {
      const step = async () => {
        const texts = edit(await readNow())
        await (texts.length > 0 ? prefs.write(await key, texts) : prefs.remove(await key))
      }
      last = last.then(step).catch(report)
      return last
    },
  }
}

/**
 * Keeps messages while they are on their way. Should the chat, the app or the network be gone before an answer, nobody
 * knows whether the service has them: a later look at the timeline finds out.
 */
export function keepUnsentMessages(chat: OpenedChat, history: ChatHistory) {
  /** Of these the user has nothing back yet. */
  const underWay = keepTexts('chat_unsent_messages_v1', chat.agentId)
  /** These lie in the input again, each with how often the timeline held it then, as in "2:晚安". */
  const returned = keepTexts('chat_returned_messages_v1', chat.agentId)

  const wordsOf = (entry: string) => entry.slice(entry.indexOf(':') + 1)
  const hasArrived = (entry: string) =>
    countUserTexts(chat.state.get().messages, wordsOf(entry)) > Number.parseInt(entry, 10)
  const isLost = (text: string) => !holdsUserText(chat.state.get().messages, text)
  const isReady = () => chat.page.alive && chat.state.get().status === 'success' && !chat.state.get().busy

  return {
    remember: (text: string) => underWay.change((texts) => [...texts, text]),
    forget(text: string) {
      void returned.change((entries) => entries.filter((entry) => wordsOf(entry) !== text))
      return underWay.change((texts) => texts.filter((kept) => kept !== text))
    },
    /** The message went back into the input, yet may have reached the service. */
    doubt(text: string) {
      const entry = `${countUserTexts(chat.state.get().messages, text)}:${text}`
      void returned.change((entries) => [...entries.filter((other) => wordsOf(other) !== text), entry])
      return underWay.change((texts) => texts.filter((kept) => kept !== text))
    },
    hasAny: async (): Promise<boolean> => (await underWay.read()).length + (await returned.read()).length > 0,

    /** The service is answering this message: in the input it would be sent and paid again. */
    async takeBack(text: string): Promise<void> {
      if ((await returned.read()).some((entry) => wordsOf(entry) === text)) chat.withdrawText(text)
    },

    /** For a chat that waits for no reply. */
    async recover(): Promise<void> {
      try {
        const texts = await underWay.read()
        const entries = await returned.read()
        // A reply may have ended after the timeline was loaded: then its message stands there only now.
        if (isReady() && (entries.length > 0 || texts.some(isLost))) await history.reloadMessages()
        if (!isReady()) return
        for (const text of texts.toReversed()) if (isLost(text)) chat.returnText(text)
        for (const entry of entries) if (hasArrived(entry)) chat.withdrawText(wordsOf(entry))
        await underWay.change((now) => now.filter((text) => !texts.includes(text)))
        await returned.change((now) => now.filter((entry) => !entries.includes(entry)))
      } catch (error) {
        report(error)
      }
    },
  }
}

export type UnsentMessages = ReturnType<typeof keepUnsentMessages>
