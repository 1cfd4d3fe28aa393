import { expect, test, vi } from 'vitest'
import { waitUntil } from '@/core/fastClock'
import { router } from '@/core/router'
import { createPageLife } from '@/core/router/pageLife'
import { runTestService } from '@/core/testKit'
import { createStoryEntry } from './storyEntry'

const app = runTestService()

async function open() {
  const page = createPageLife('story', '/stories/50001', { isTop: () => true, close() {}, changed() {} })
  const entry = createStoryEntry(page, '50001', async () => ({ isChanged: false, isOpenGone: false }))
  await waitUntil(entry.playerRole, (role) => role !== '')
  return entry
}

test('an edited player role is restored when the page is reopened, until a story has started with it', async () => {
  vi.spyOn(router, 'push').mockResolvedValue(undefined)
  const entry = await open()
  const given = entry.playerRole.get()
  entry.describeRole('守塔人失散多年的妹妹')
  const later = await open()
  expect(later.playerRole.get()).toBe('守塔人失散多年的妹妹')
  app.service.faults.add({ path: '/story/50001/conversations', times: 1, refuse: { code: 500 } })
  await later.enter(false)
  expect((await open()).playerRole.get()).toBe('守塔人失散多年的妹妹')
  await later.enter(false)
  expect((await open()).playerRole.get()).toBe(given)
})
