import type { Page } from '@/core/router'
import {
  delistedMessage,
  findDelistedConversation,
  openDelistedChat,
  probeDelistedConversation,
} from '@/shared/delistedChats'
import { showInAppBanner } from '@/ui/feedback'
import type { ChatStore } from './chatStore'

/** For agents that were taken down. Their old messages can be read on a separate page. */

/** If the agent was taken down, opens the page with its old messages instead of the chat. Returns whether it did. */
export async function openDelistedInstead(page: Page, agentId: string, failure?: unknown): Promise<boolean> {
  const old = await probeDelistedConversation(agentId, failure)
  if (!old || !page.isCurrent()) return false
  openDelistedChat(old, { replace: true })
  return true
}

const leaving = new WeakSet<Page>()

/** Tells the user that the agent was taken down, and opens the page with its old messages. */
export async function handleDelistedAgent({ page, agentId, agent }: ChatStore, error: unknown) {
  if (!page.alive || leaving.has(page)) return
  leaving.add(page)
  showInAppBanner({ title: '无法继续聊天', message: delistedMessage(error), icon: 'lock_outlined' })
  const { agentName: name, avatarUrl } = agent.get()
  const old = await findDelistedConversation('ORDINARY', agentId, { name, avatarUrl })
  // If another page covers the chat, nothing opens now. The next message in the chat fails again and opens it then.
  if (page.isCurrent()) openDelistedChat(old, { replace: true })
  leaving.delete(page)
}
