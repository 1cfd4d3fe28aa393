/*
 * Runs ranking controllers against the test service and checks both the requests they send and the
 * state they show. Where a test needs special rows or a failure, it queues one-time answers for
 * the daily path before the call that should meet them. The exact request counts rely on
 * app.service.seen being empty when a test starts.
 */
import { expect, test, vi } from 'vitest'
import { runTestService } from '@/core/testKit'
import { formatRankValue, type RankingListKey } from './ranking'
import { createRankingController, type RankingController } from './rankingController'

const app = runTestService()

const DAILY = '/model/getModelActivity'
const agents = (count: number, first = 0) =>
  Array.from({ length: count }, (_, index) => ({ model_id: first + index, model_name: `甲${first + index}` }))
/**
 * Goes through the fault queue, but with code 200, so the controller takes the data as a normal
 * answer. Each page serves one request, and the tests count on the pages being used in the order
 * given.
 */
const answerWith = (...pages: unknown[]) => {
  for (const data of pages) app.service.faults.add({ path: DAILY, times: 1, refuse: { code: 200, data } })
}

/**
 * Creating the controller is enough to start the first page, so there is only the wait for it.
 */
async function open(key: RankingListKey = { board: 'chatAgent', period: 'daily' }, now?: () => number) {
  const list = createRankingController(key, now)
  await settle(list)
  return list
}
const settle = (list: RankingController) =>
  vi.waitFor(() => expect(list.get()).toMatchObject({ loading: false, refreshing: false, loadingMore: false }), {
    interval: 5,
  })

test('a list goes on by places, ten at a time', async () => {
  const list = await open()
  await list.loadMoreRanking()
  // The page parameter counts places, not pages: with ten rows held, the second request asks for
  // '10'.
  expect(app.service.seen.map(({ path, query }) => [path, query])).toEqual([
    [DAILY, { page: '0', page_size: '10' }],
    [DAILY, { page: '10', page_size: '10' }],
  ])
  const { entries } = list.get()
  expect(entries.map(({ rank }) => rank)).toEqual(entries.map((_, index) => index + 1))
  expect(entries).toHaveLength(20)
  expect(entries[0]?.authorName).toBeTruthy()

  for (const period of ['daily', 'monthly'] as const) await open({ board: 'recharge', period })
  await open({ board: 'chatAgent', period: 'monthly' })
  // The first two requests were checked above. Only the recharge board sends its period as a
  // parameter; the monthly agent board has a path of its own.
  expect(app.service.seen.slice(2).map(({ path, query }) => [path, query.period])).toEqual([
    ['/model/rechargeMoney', 'daily'],
    ['/model/rechargeMoney', 'monthly'],
    ['/model/getMouthModelActivity', undefined],
  ])
})

test('a short page and the hundredth place end the list', async () => {
  answerWith(agents(9))
  expect((await open()).get().hasMore).toBe(false)

  // Nine full pages cover ids 0 to 89 and the last brings 14 rows from 90 on. Of these 104 rows
  // 100 stay, so the limit ends the list here and not a short page.
  answerWith(...Array.from({ length: 9 }, (_, page) => agents(10, page * 10)), agents(14, 90))
  const list = await open()
  for (let page = 2; page <= 9; page++) await list.loadMoreRanking()
  expect(list.get()).toMatchObject({ page: 9, hasMore: true })
  await list.loadMoreRanking()
  expect(list.get()).toMatchObject({ page: 10, hasMore: false })
  expect(list.get().entries).toHaveLength(100)
  const requests = app.service.seen.length
  await list.loadMoreRanking()
  expect(app.service.seen).toHaveLength(requests)
})

test('a refresh drops a further page that is on its way, and keeps what is shown', async () => {
  const list = await open()
  const shown = list.get().entries
  // Must be queued before the two rows below, so that the further page meets the delay and the
  // refresh gets the short answer.
  app.service.faults.add({ path: DAILY, times: 1, delay: 40 })
  const late = list.loadMoreRanking()
  answerWith(agents(2))
  const refresh = list.refreshRanking()
  expect(list.get()).toMatchObject({ entries: shown, refreshing: true, loadingMore: false })
  // The second refresh joins the one under way: the three requests are the first page, the late
  // page and a single refresh.
  await Promise.all([refresh, list.refreshRanking(), late])
  expect(list.get()).toMatchObject({ page: 1, refreshing: false })
  expect(list.get().entries).toHaveLength(2)
  expect(app.service.seen).toHaveLength(3)
})

test('failures keep the places and say why', async () => {
  let time = 0
  app.service.faults.add({ path: DAILY, times: 1, refuse: { code: 500 } })
  const list = await open(undefined, () => time)
  expect(list.get()).toMatchObject({ entries: [], errorText: expect.stringContaining('榜单加载失败') })
  await list.refreshRanking()
  expect(list.get().errorText).toBeUndefined()

  app.service.faults.add({ path: DAILY, times: 1, refuse: { code: 500, status: 500 } })
  list.loadMoreOnScroll()
  await settle(list)
  expect(list.get().errorText).toBeTruthy()
  expect(list.get().entries).toHaveLength(10)
  // The clock still stands at 0, so a scroll right after the failure starts nothing. At 800 the
  // next scroll may load again.
  list.loadMoreOnScroll()
  expect(list.get().loadingMore).toBe(false)
  time = 800
  list.loadMoreOnScroll()
  await settle(list)
  expect(list.get().entries).toHaveLength(20)
})

test('what a row is worth', async () => {
  answerWith([{ activity_number: '12' }, { activity_number: 12.9 }, { activity_number: '很多' }])
  expect((await open()).get().entries.map(({ value }) => value)).toEqual([12, 12, 0])
  // The unit is chosen before rounding: 99999999 is still below 1亿, so it gives 9999.9999w, shown
  // as 10000.0w. Exact multiples such as 10000 have no decimal.
  const texts: Record<string, string> = {
    '-20000': '-20000',
    9999: '9999',
    10000: '1w',
    12345: '1.2w',
    19999: '2.0w',
    99999999: '10000.0w',
    100000000: '1亿',
    123456789: '1.2亿',
  }
  for (const [value, text] of Object.entries(texts)) expect(formatRankValue(Number(value))).toBe(text)
})
