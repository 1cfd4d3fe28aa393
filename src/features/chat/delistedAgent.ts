import { showInAppBanner } from '@/ui/feedback'
import { delistedMessage } from './replyFailures'

/** Agents that have been taken down. Their old chats can be read on a page of their own, which isn't there yet. */

/** Whether that page was opened in place of the chat. */
export const probeDelistedConversation = async (_agentId: string, _error?: unknown): Promise<boolean> => false

export function handleDelistedAgent(error: unknown) {
  showInAppBanner({ title: '无法继续聊天', message: delistedMessage(error), icon: 'lock_outlined' })
}
