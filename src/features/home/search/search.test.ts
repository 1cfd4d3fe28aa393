/*
 * Tests the search from the service's answers up to the controller and the history, against the
 * service of the test kit. Queued faults replace or delay an answer, and the recorded requests
 * show what was really sent. The faults here have `times: 1`, so each one covers a single request
 * and the next gets the usual answer.
 */
import { expect, test, vi } from 'vitest'
import { runTestService } from '@/core/testKit'
import { createPrefs, memoryShelf } from '@/platform/prefs'
import { createSearchHistory } from '@/shared/searchHistory'
import { loadHotAgents, searchPlayers } from './api'
import { createSearchController } from './searchController'
import { searchHistory } from './searchHistory'

const app = runTestService()

const AGENTS = '/search/searchModel'
const PLAYERS = '/search/searchUser'
const player = (id: number) => ({ user_id: String(id), user_name: `乙${id}`, avatar_url: '' })
/**
 * `make` gets the index from 0, so twenty terms run from 词0 to 词19.
 */
const many = <T>(count: number, make: (id: number) => T) => Array.from({ length: count }, (_, index) => make(index))

/**
 * A refusal with code 200 reaches the client as a successful answer, which lets a test choose
 * `data` freely, even in a wrong shape.
 */
const answerWith = (path: string, data: unknown) =>
  app.service.faults.add({ path, times: 1, refuse: { code: 200, data } })
const requestsTo = (path: string) => app.service.seen.filter((request) => request.path === path)

test('each tab loads its results once per search', async () => {
  const search = createSearchController()
  const { chatAgent, player } = search.results
  // The term is blank after trimming, so the controller returns before it changes its state.
  await search.runSearch('  ')
  expect(search.state.get().showsResults).toBe(false)

  await search.runSearch(' 温柔 ')
  expect(requestsTo(AGENTS).map(({ query, body }) => [query, body])).toEqual([[{ text: '温柔', page: '0' }, undefined]])
  expect(chatAgent.state.get().items.length).toBeGreaterThan(3)
  expect(requestsTo(PLAYERS)).toHaveLength(0)

  // Four selections cause one request for players, because `ensure` doesn't load a list again that
  // has its results.
  for (const tab of ['player', 'chatAgent', 'player', 'player'] as const) await search.selectSearchTab(tab)
  expect([requestsTo(AGENTS).length, requestsTo(PLAYERS).length]).toEqual([1, 1])

  // The new search empties both lists but loads only the selected one, which is now that of the
  // players.
  await search.runSearch('星')
  expect(search.state.get()).toMatchObject({ query: '星', currentTab: 'player' })
  expect([chatAgent.state.get().items, requestsTo(PLAYERS).at(-1)?.query.text]).toEqual([[], '星'])
  expect(player.state.get().loading).toBe(false)
})

test('answers of a search that was replaced are dropped', async () => {
  const search = createSearchController()
  app.service.faults.add({ path: AGENTS, times: 1, delay: 40 })
  // Not awaited, so that this search is still waiting for its delayed answer when it is replaced.
  const first = search.runSearch('古风')
  search.resetSearch()
  await search.runSearch('没有这个词')
  // The late answer must have arrived before the check, or the test would pass without having
  // tried it.
  await first
  expect(search.results.chatAgent.state.get()).toMatchObject({ items: [], loading: false, hasMore: false })
})

// In order: a short page and a full one without a total; 20 < 25 on page 1; 30 < 25 on page 2;
// `hasMore` outranking a total that promises more; and an answer without a list.
test.each([
  [0, { userList: many(9, player) }, false],
  [0, { userList: many(10, player) }, true],
  [1, { userList: many(10, player), userListNumber: 25 }, true],
  [2, { userList: many(5, player), userListNumber: 25 }, false],
  [0, { userList: many(10, player), userListNumber: 25, hasMore: false }, false],
  [0, {}, false],
])('page %i of players (%o) is followed by another one: %s', async (page, data, hasMore) => {
  answerWith(PLAYERS, data)
  expect((await searchPlayers('乙', page)).hasMore).toBe(hasMore)
})

test('each kind of malformed answer is reported with its own message', async () => {
  answerWith(PLAYERS, [])
  await expect(searchPlayers('乙', 0)).rejects.toThrow('用户搜索数据格式异常')
  // The only row has no id, so the whole answer is refused. If other rows are readable, as in the
  // next test, such a row is just dropped.
  answerWith(PLAYERS, { userList: [{ user_id: null, user_name: '乙', avatar_url: '' }] })
  await expect(searchPlayers('乙', 0)).rejects.toThrow('用户搜索数据格式异常')
  answerWith('/search/getHotSearch', {})
  await expect(loadHotAgents()).rejects.toThrow('热门智能体数据格式异常')
  expect(await loadHotAgents()).toHaveLength(10)
})

test('users without a picture or a name are listed, and only rows without an id are left out', async () => {
  // Of the five entries, the one without an id and the `null` disappear. The numeric id 2 comes
  // out as a text.
  answerWith(PLAYERS, {
    userList: [{ ...player(1), avatar_url: null }, { user_id: 2 }, { user_name: '乙' }, null, player(3)],
  })
  const { items } = await searchPlayers('乙', 0)
  expect(items.map(({ id, avatarUrl }) => [id, avatarUrl])).toEqual([
    ['1', ''],
    ['2', ''],
    ['3', ''],
  ])
})

test('a search times out after eight seconds', async () => {
  app.service.faults.add({ path: PLAYERS, times: 1, delay: 30_000 })
  // Replaces only the next call, which is the timer in `askWithinLimit`, and runs its callback in
  // a microtask, so the test needn't wait for eight seconds.
  const timer = vi.spyOn(globalThis, 'setTimeout').mockImplementationOnce((end) => {
    queueMicrotask(end as () => void)
    return 0 as unknown as ReturnType<typeof setTimeout>
  })
  await expect(searchPlayers('乙', 0)).rejects.toThrow('搜索超时，请重试')
  expect(timer.mock.calls[0]?.[1]).toBe(8000)
  timer.mockRestore()
})

test('the search history keeps twenty terms, newest first, even if several are added at once', async () => {
  const store = createPrefs(memoryShelf())
  const old = many(20, (index) => `词${index}`)
  await store.write('search_history_v1', old)
  const history = createSearchHistory({ key: 'search_history_v1', most: 20 }, store)
  // The three calls start together, so each must build on the result of the one before. 新 makes 21
  // terms and pushes out 词19, the blank term is ignored, and 词3 moves to the front without adding
  // to the number.
  await Promise.all([
    history.addSearchHistory(' 新 '),
    history.addSearchHistory('  '),
    history.addSearchHistory('词3 '),
  ])
  expect(history.state.get().slice(0, 4)).toEqual(['词3', '新', '词0', '词1'])
  expect(history.state.get()).toHaveLength(20)
  expect(history.state.get()).not.toContain('词19')
  // Removing compares the term as it is given: with the trailing space it matches nothing, so 新
  // stays and is first once 词3 is gone.
  await history.removeSearchHistoryTerm('新 ')
  await history.removeSearchHistoryTerm('词3')
  expect(await store.readTextList('search_history_v1')).toEqual(history.state.get())
  expect(history.state.get()[0]).toBe('新')
  await history.clearSearchHistory()
  // Clearing removes the key itself and doesn't store an empty list.
  expect(await store.keys()).toEqual([])
})

test('the search history of one user is not shown to another', async () => {
  await searchHistory.clearSearchHistory()
  await searchHistory.addSearchHistory('分手后怎么办')
  await app.signIn('20002')
  await searchHistory.addSearchHistory('古风')
  expect(searchHistory.state.get()).toEqual(['古风'])
  await app.signIn('20001')
  // After the switch back, the first user's terms may take a moment to appear, hence the wait.
  await vi.waitFor(() => expect(searchHistory.state.get()).toEqual(['分手后怎么办']))
  await searchHistory.clearSearchHistory()
})
