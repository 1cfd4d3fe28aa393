import { afterEach, expect } from 'vitest'
import { moveOnUntil } from '@/core/fastClock'
import { createPageLife, type PageLife } from '@/core/router/pageLife'
import type { TestService } from '@/core/testKit'
import { createMicroChat, type MicroChatArgs } from './microChat'

/** Call this at the top of a test file. It opens chats, each on a page of its own. */
export function runChats(app: TestService) {
  const pages = new Set<PageLife>()
  function closeAll() {
    for (const page of pages) page.end()
    pages.clear()
  }
  afterEach(closeAll)
  function openPage() {
    const page = createPageLife(`page-${pages.size}`, '/', { isTop: () => true, close() {}, changed() {} })
    pages.add(page)
    return page
  }
  return {
    openPage,
    closeAll,
    friendOf(name: string) {
      const friends = app.service.state.phone.friendsOf('20001')
      return friends.find(({ agent }) => agent.name === name) ?? expect.unreachable()
    },
    async open(agentId: string, args: Partial<MicroChatArgs> = {}) {
      const chat = createMicroChat(openPage(), {
        agentId,
        sharedText: undefined,
        lockPackage: '',
        lockAppName: '',
        ...args,
      })
      await moveOnUntil(() => chat.conversation.state.get().status !== 'loading')
      return chat
    },
    bodiesOf: (path: string) =>
      app.service.seen.filter((request) => request.path === path).map(({ body }) => body as Record<string, unknown>),
  }
}
