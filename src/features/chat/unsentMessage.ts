import { prefs } from '@/platform/prefs'
import { conversationKey } from './chatDrafts'
import type { OpenedChat } from './openedChat'
import { holdsUserText } from './timeline'

/**
 * Keeps a message while it is on its way. Should the chat or the app be closed before an answer, nobody knows whether
 * the service has it: the next opening finds out and gives it back when it was lost.
 */
export function keepUnsentMessage(chat: OpenedChat) {
  const key = conversationKey('chat_unsent_message_v1', chat.agentId)
  const attempt = async (step: (key: string) => Promise<void>) => {
    try {
      await step(await key)
    } catch (error) {
      console.debug('未送达消息的备份失败：', error)
    }
  }
  const forget = () => attempt(prefs.remove)
  return {
    remember: (text: string) => attempt((name) => prefs.write(name, text)),
    forget,
    /** For a chat whose newest messages are there and that waits for no reply. */
    recover: () =>
      attempt(async (name) => {
        const text = await prefs.readText(name)
        if (!text || !chat.page.alive || chat.state.get().busy) return
        if (!holdsUserText(chat.state.get().messages, text)) chat.returnText(text)
        await forget()
      }),
  }
}

export type UnsentMessage = ReturnType<typeof keepUnsentMessage>
