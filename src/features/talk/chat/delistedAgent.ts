import type { Page } from '@/core/router'
import {
  delistedMessage,
  findDelistedConversation,
  openDelistedChat,
  probeDelistedConversation,
} from '@/shared/delistedChats'
import { showInAppBanner } from '@/ui/feedback'
import type { ChatStore } from './chatStore'

/** Agents that have been taken down. Their old chats can be read on a page of their own. */

/** Whether that page was opened in place of the chat, which could not be. */
export async function openDelistedInstead(page: Page, agentId: string, failure?: unknown): Promise<boolean> {
  const old = await probeDelistedConversation(agentId, failure)
  if (!old || !page.isCurrent()) return false
  openDelistedChat(old, { replace: true })
  return true
}

const leaving = new WeakSet<Page>()

/** The agent of an open chat is gone: says so, once, and leads to what was said. */
export async function handleDelistedAgent({ page, agentId, agent }: ChatStore, error: unknown) {
  if (!page.alive || leaving.has(page)) return
  leaving.add(page)
  showInAppBanner({ title: '无法继续聊天', message: delistedMessage(error), icon: 'lock_outlined' })
  const { modelName: name, avatarUrl } = agent.get()
  const old = await findDelistedConversation('ORDINARY', agentId, { name, avatarUrl })
  // When another page lies over the chat, whoever comes back and writes again is led there then.
  if (page.isCurrent()) openDelistedChat(old, { replace: true })
  leaving.delete(page)
}
