/*
 * Tests the reading, formatting, paging and searching of stories. Most tests that load data use
 * the test service and can inspect the requests it has seen. The typing test uses fake timers and
 * a fetcher that never answers, so it depends only on when a search starts.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { apiPost } from '@/core/api'
import type { ListPage } from '@/core/pagedHolder'
import { runTestService } from '@/core/testKit'
import { fetchHasPlayedStories, parseStoryPage } from './api'
import { createStoryList } from './storyList'
import { formatStoryCount, type StorySummary } from './storySummary'

const app = runTestService()

test('missing texts of a story get defaults, and an empty title stays empty', () => {
  const { items, hasMore } = parseStoryPage({ items: [{ story_id: 7 }, 'x', { title: '' }], has_more: '1' })
  // 'x' is dropped because it isn't an object. The other two stay, and the id 7 becomes a text.
  expect(items).toHaveLength(2)
  expect(items[0]).toMatchObject({ storyId: '7', title: '未命名故事', authorName: '匿名作者', status: 'DRAFT' })
  expect(items[1]?.title).toBe('')
  expect(hasMore).toBe(true)
  expect(parseStoryPage([])).toEqual({ items: [], hasMore: false })
})

// The unit depends on the count before rounding: 9999 / 1000 = 9.999 is rounded to 10.0 but keeps
// 千, while 12345 / 10000 gives 1.2万.
test.each([
  [999, '999'],
  [1500, '1.5千'],
  [9999, '10.0千'],
  [12345, '1.2万'],
])('%i plays are shown as %s', (count, text) => expect(formatStoryCount(count)).toBe(text))

test('stories are loaded page by page and can be searched', async () => {
  const list = createStoryList()
  await list.refresh()
  await list.loadMore()
  // Two pages of 12 make 24 different ids, so no story may be repeated across pages.
  expect(new Set(list.state.get().items.map(({ storyId }) => storyId)).size).toBe(24)
  await list.search('  当铺 ')
  expect(list.state.get()).toMatchObject({ hasMore: false, items: [{ title: '长街第七号当铺' }] })
  await list.search('   ')
  // Each search starts again at page 1, with the keyword trimmed; one of spaces only is not sent.
  expect(app.service.seen.map(({ query }) => query)).toEqual([
    { page: '1', size: '12' },
    { page: '2', size: '12' },
    { page: '1', size: '12', keyword: '当铺' },
    { page: '1', size: '12' },
  ])
})

/** A service that never answers. */
function slowService() {
  const asked: { page: number; keyword: string }[] = []
  const fetchPage = (page: number, keyword: string) => {
    asked.push({ page, keyword })
    // Never settles, so a test sees the requests without any result changing the list.
    return new Promise<ListPage<StorySummary>>(() => {})
  }
  return { asked, list: createStoryList(fetchPage) }
}

// Runs after a failed test too, so fake timers can't leak into the next one.
afterEach(() => void vi.useRealTimers())

test('typing starts one search after a short pause, and only while the page is visible', () => {
  vi.useFakeTimers()
  const { asked, list } = slowService()
  for (const text of ['a', 'ab', 'abc']) {
    list.type(text)
    vi.advanceTimersByTime(400)
  }
  // The gaps of 400 ms are shorter than the pause that starts a search, so each new text replaces
  // the one waiting.
  expect(asked).toHaveLength(0)
  list.pause()
  vi.advanceTimersByTime(1000)
  expect(asked).toHaveLength(0)
  // The text typed before the pause must not be lost, and pausing and resuming once more must not
  // search for it twice.
  list.resume()
  vi.advanceTimersByTime(420)
  list.pause()
  list.resume()
  vi.advanceTimersByTime(1000)
  expect(asked.map(({ keyword }) => keyword)).toEqual(['abc'])
})

// The same request is made before and after a conversation is started, so the answer must come
// from the service each time.
test('fetchHasPlayedStories returns true as soon as a story was started', async () => {
  expect(await fetchHasPlayedStories()).toBe(false)
  await apiPost('/story/50001/conversations', { body: {} })
  expect(await fetchHasPlayedStories()).toBe(true)
})
