import { afterEach, expect, test, vi } from 'vitest'
import { runTestService } from '@/core/testKit'
import { createStoryList } from './storyList'
import { formatStoryCount, parseStoryPage, type StoryPage } from './storySummary'

const app = runTestService()

test('a story without words gets some, an empty title stays empty', () => {
  const { items, page, hasMore } = parseStoryPage({ items: [{ story_id: 7 }, 'x', { title: '' }], has_more: '1' })
  expect(items).toHaveLength(2)
  expect(items[0]).toMatchObject({ storyId: '7', title: '未命名故事', authorName: '匿名作者', status: 'DRAFT' })
  expect(items[1]?.title).toBe('')
  expect([page, hasMore]).toEqual([1, true])
  expect(parseStoryPage([])).toEqual({ items: [], page: 1, hasMore: false })
})

test.each([
  [999, '999'],
  [1500, '1.5千'],
  [9999, '10.0千'],
  [12345, '1.2万'],
])('%i plays read %s', (count, text) => expect(formatStoryCount(count)).toBe(text))

test('stories come page by page and can be searched', async () => {
  const list = createStoryList()
  await list.reload()
  await list.loadMore()
  expect(new Set(list.state.get().stories.map(({ storyId }) => storyId)).size).toBe(24)
  await list.search('  当铺 ')
  expect(list.state.get()).toMatchObject({ hasMore: false, stories: [{ title: '长街第七号当铺' }] })
  await list.search('   ')
  expect(app.service.seen.map(({ query }) => query)).toEqual([
    { page: '1', size: '12' },
    { page: '2', size: '12' },
    { page: '1', size: '12', keyword: '当铺' },
    { page: '1', size: '12' },
  ])
})

test('a failed search says that the old stories stand, and scrolling on tries it again', async () => {
  const list = createStoryList()
  await list.reload()
  app.service.faults.add({ path: '/story/discover', refuse: { code: 500 }, times: 1 })
  await list.search('猫先生')
  expect(list.state.get()).toMatchObject({ isOutdated: true, loading: false, stories: { length: 12 } })
  await list.loadMore()
  expect(list.state.get()).toMatchObject({ isOutdated: false, stories: [{ title: '猫先生的账本' }] })
})

const story = (storyId: string) => parseStoryPage({ items: [{ story_id: storyId }] }).items

/** Answers in the order that the test chooses. */
function slowService() {
  const asked: { page: number; keyword: string; answer: (page: StoryPage) => void }[] = []
  const fetchPage = (page: number, keyword: string) =>
    new Promise<StoryPage>((answer) => asked.push({ page, keyword, answer }))
  return { asked, list: createStoryList(fetchPage) }
}

test('an older, slower answer never replaces a newer one', async () => {
  const { asked, list } = slowService()
  const first = list.reload()
  const second = list.search('猫')
  asked[1]?.answer({ items: story('new'), page: 1, hasMore: true })
  await second
  asked[0]?.answer({ items: story('old'), page: 1, hasMore: false })
  await first
  expect(list.state.get()).toMatchObject({ stories: [{ storyId: 'new' }], hasMore: true, loading: false })

  const further = list.loadMore()
  const third = list.search('狗')
  asked[3]?.answer({ items: story('dog'), page: 1, hasMore: true })
  await third
  asked[2]?.answer({ items: story('cat'), page: 2, hasMore: false })
  await further
  expect(list.state.get()).toMatchObject({ stories: [{ storyId: 'dog' }], hasMore: true, loadingMore: false })
})

afterEach(() => void vi.useRealTimers())

test('typing searches once, after a moment of quiet in which the page is seen', () => {
  vi.useFakeTimers()
  const { asked, list } = slowService()
  for (const text of ['a', 'ab', 'abc']) {
    list.type(text)
    vi.advanceTimersByTime(400)
  }
  expect(asked).toHaveLength(0)
  list.pause()
  vi.advanceTimersByTime(1000)
  expect(asked).toHaveLength(0)
  list.resume()
  vi.advanceTimersByTime(420)
  list.pause()
  list.resume()
  vi.advanceTimersByTime(1000)
  expect(asked.map(({ keyword }) => keyword)).toEqual(['abc'])
})
