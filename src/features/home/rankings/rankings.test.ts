/*
 * Checks the loading of ranking pages against a test service, and the shortening of values. The
 * tests cover the requests sent, the end of a list, failures and the reading of numbers.
 */
import { expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { fetchRankingPage } from './api'
import { formatRankValue, type RankingListKey } from './ranking'

const app = runTestService()

const DAILY = '/model/getModelActivity'
const agentsToday: RankingListKey = { board: 'chatAgent', period: 'daily' }
/**
 * The answer replaces a single response, so it has to be added right before the call it is meant
 * for.
 */
const answerWith = (data: unknown) => app.service.faults.add({ path: DAILY, times: 1, refuse: { code: 200, data } })
const agents = (count: number) =>
  Array.from({ length: count }, (_, index) => ({ model_id: index, model_name: `甲${index}` }))

test('rankings are loaded ten places at a time', async () => {
  // Page 1 starts at row 10, which is why the first request below has page 10.
  const { items, hasMore } = await fetchRankingPage(agentsToday, 1)
  expect([items.length, hasMore, Boolean(items[0]?.authorName)]).toEqual([10, true, true])
  for (const period of ['daily', 'monthly'] as const) await fetchRankingPage({ board: 'recharge', period }, 0)
  await fetchRankingPage({ board: 'chatAgent', period: 'monthly' }, 0)
  expect(app.service.seen.map(({ path, query }) => [path, query])).toEqual([
    [DAILY, { page: '10', page_size: '10' }],
    ['/model/rechargeMoney', { page: '0', page_size: '10', period: 'daily' }],
    ['/model/rechargeMoney', { page: '0', page_size: '10', period: 'monthly' }],
    ['/model/getMouthModelActivity', { page: '0', page_size: '10' }],
  ])
})

test('a ranking ends with a short page or at place 100, and a failed request is an error', async () => {
  // Nine rows are one fewer than a full page, so the list ends.
  answerWith(agents(9))
  expect((await fetchRankingPage(agentsToday, 0)).hasMore).toBe(false)
  // Page 9 starts at offset 90. Of the 14 rows, 10 are kept, and 90 + 10 is no longer below 100.
  answerWith(agents(14))
  expect(await fetchRankingPage(agentsToday, 9)).toMatchObject({ items: { length: 10 }, hasMore: false })
  app.service.faults.add({ path: DAILY, times: 1, refuse: { code: 500 } })
  await expect(fetchRankingPage(agentsToday, 0)).rejects.toThrow('榜单加载失败')
})

test('ranking values are read from texts, and shortened for display', async () => {
  // A numeric text is accepted, a fraction is cut off, and a text without a number becomes 0.
  answerWith([{ activity_number: '12' }, { activity_number: 12.9 }, { activity_number: '很多' }])
  expect((await fetchRankingPage(agentsToday, 0)).items.map(({ value }) => value)).toEqual([12, 12, 0])
  // The edges of each unit: 19999 is 1.9999w and rounds to 2.0w, while 99999999 is still below the
  // limit for 亿 and becomes 10000.0w.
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
