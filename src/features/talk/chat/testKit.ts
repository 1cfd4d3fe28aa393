import { afterEach, beforeEach, vi } from 'vitest'
import { waitUntil } from '@/core/fastClock'
import { createPageLife, type PageLife } from '@/core/router/pageLife'
import { devicePrefs } from '@/platform/prefs'
import { openChatController } from './chatController'
import type { ChatController, ChatState } from './chatState'

export { breakConnection, moveOnUntil, passTime, runFastClock, waitForAnswers, waitUntil } from '@/core/fastClock'

export const isReady = ({ status, busy }: ChatState): boolean => status !== 'loading' && !busy

export interface TestChat extends ChatController {
  readonly page: PageLife
}

const openPages = new Set<PageLife>()
beforeEach(() => {
  // The last requests of a chat fail when its test ends, and would fill the log.
  vi.spyOn(console, 'debug').mockImplementation(() => {})
})
afterEach(async () => {
  for (const page of openPages) page.end()
  openPages.clear()
  for (const key of await devicePrefs.keys()) await devicePrefs.remove(key)
})

/** Opens a chat on its own page, which is closed when the test ends. */
export function openTestChat(agentId = '10001'): TestChat {
  const page = createPageLife(`page-${openPages.size}`, '/chat', { isTop: () => true, close() {}, changed() {} })
  openPages.add(page)
  return { ...openChatController(page, agentId), page }
}

export async function openReadyChat(agentId?: string): Promise<TestChat> {
  const chat = openTestChat(agentId)
  await waitUntil(chat.state, isReady)
  return chat
}

/** The timeline as lines, oldest first, such as "user: 在吗". A reply that is still being written ends with "…". */
export const readTimeline = ({ state }: ChatController): string[] =>
  state
    .get()
    .messages.toReversed()
    .map(({ role, content, typing }) => `${role}: ${content}${typing ? '…' : ''}`)
