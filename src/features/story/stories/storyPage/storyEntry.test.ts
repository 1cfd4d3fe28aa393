/*
 * Checks that a typed name and role outlive the page until a story starts with them. Reopening the
 * page means creating a new entry for the same story, because the typed texts are kept outside the
 * entry.
 */
import { expect, test, vi } from 'vitest'
import { waitUntil } from '@/core/fastClock'
import { router } from '@/core/router'
import { createPageLife } from '@/core/router/pageLife'
import { runTestService } from '@/core/testKit'
import { createStoryEntry, type StoryEntry } from './storyEntry'

const app = runTestService()

async function open() {
  const page = createPageLife('story', '/stories/50001', { isTop: () => true, close() {}, changed() {} })
  const entry = createStoryEntry(page, '50001', async () => ({ isChanged: false, isOpenGone: false }))
  // Both fields start empty and are filled by separate asynchronous steps, so reading or typing
  // earlier could collide with them.
  await Promise.all([entry.playerName, entry.playerRole].map((field) => waitUntil(field, (text) => text !== '')))
  return entry
}

test('an edited name and role are restored when the page is reopened, until a story has started with them', async () => {
  vi.spyOn(router, 'push').mockResolvedValue(undefined)
  const shown = ({ playerName, playerRole }: StoryEntry) => [playerName.get(), playerRole.get()]
  const entry = await open()
  const given = shown(entry)
  const typed = ['阿青', '守塔人失散多年的妹妹'] as const
  entry.changeName(typed[0])
  entry.describeRole(typed[1])
  const later = await open()
  expect(shown(later)).toEqual(typed)
  // The fault applies once: the first `enter` fails and must keep the texts, the second succeeds
  // and drops them.
  app.service.faults.add({ path: '/story/50001/conversations', times: 1, refuse: { code: 500 } })
  await later.enter(false)
  expect(shown(await open())).toEqual(typed)
  await later.enter(false)
  expect(shown(await open())).toEqual(given)
})
