import { afterEach } from 'vitest'
import type { Watchable } from '@/core/holders'
import { createPageLife, type PageLife } from '@/core/router/pageLife'
import { createChatController } from './chatController'
import type { ChatController, ChatState } from './chatState'

/** Resolves when the holder's value is as wanted. */
export const until = <T>(holder: Watchable<T>, isWanted: (value: T) => boolean): Promise<T> =>
  new Promise((done) => {
    const look = (value: T) => {
      if (!isWanted(value)) return
      unwatch()
      done(value)
    }
    const unwatch = holder.watch(look)
    look(holder.get())
  })

export const isReady = ({ status, busy }: ChatState): boolean => status !== 'loading' && !busy

export interface TestChat extends ChatController {
  readonly page: PageLife
}

const openPages = new Set<PageLife>()
afterEach(() => {
  for (const page of openPages) page.end()
  openPages.clear()
})

/** A chat on a page of its own, which ends with the test. */
export function openTestChat(agentId = '10001'): TestChat {
  const page = createPageLife(`page-${openPages.size}`, '/chat', { isTop: () => true, close() {}, changed() {} })
  openPages.add(page)
  return { ...createChatController(page, agentId), page }
}

/** The timeline from its start, as the screen reads: who, and what; "…" behind what is still being written. */
export const readTimeline = ({ state }: ChatController): string[] =>
  state
    .get()
    .messages.toReversed()
    .map(({ role, content, typing }) => `${role}: ${content}${typing ? '…' : ''}`)
