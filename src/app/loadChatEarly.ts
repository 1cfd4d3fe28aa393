import { session } from '@/core/session'

/**
 * The chat is what people open most. Its code loads while nobody waits for anything, so that the first tap on an
 * agent already finds it.
 */
export async function loadChatEarly() {
  const load = () => void import('@/features/chat/view/ChatPage').catch(() => {})
  const waitForRest = (userId: string | undefined) => {
    if (!userId) return
    if ('requestIdleCallback' in window) requestIdleCallback(load, { timeout: 10_000 })
    else setTimeout(load, 3000)
  }
  session.onUserChange(waitForRest)
  waitForRest(await session.readUserId())
}
