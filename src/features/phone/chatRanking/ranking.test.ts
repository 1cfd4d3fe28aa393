/*
 * Tests the ranking against the test service: that periods load and fail independently of each
 * other, and how incomplete records are read.
 */
import { expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { readRankedAgent } from './rankedAgent'
import { createRanking } from './ranking'

const app = runTestService()
const PATH = '/deziv/activity/leaderboard'

test('each period of the ranking is loaded once, and a failure of one does not affect the other', async () => {
  const ranking = createRanking()
  // Does what a tap on a tab leads to, then waits for the load and returns the board's state.
  const show = async (period: 'week' | 'month') => {
    ranking.choose(period)
    await ranking.boardOf(period).ensure()
    return ranking.boardOf(period).state.get()
  }
  expect((await show('week')).value?.map(({ rank }) => rank).slice(0, 3)).toEqual([1, 2, 3])
  // Refuses one request only, so the refresh further down can succeed.
  app.service.faults.add({ path: PATH, times: 1, refuse: { code: 500 } })
  expect((await show('month')).error).toBeTruthy()
  // Going back to the week proves that the month's error stayed on its own board.
  expect((await show('week')).error).toBeUndefined()
  ranking.choose('month')
  await ranking.refresh()
  expect(ranking.boardOf('month').state.get()).toMatchObject({ error: undefined, value: expect.any(Array) })
  // The week was shown twice but requested once, so its board was kept.
  expect(app.service.seen.filter(({ query }) => query.period === 'week')).toHaveLength(1)
})

test('reads an agent of the ranking, with defaults for missing fields', () => {
  expect(readRankedAgent({ rank: '2', model_id: 7, activity_value: '1.2万' })).toMatchObject({
    rank: 2,
    agentId: '7',
    activity: '1.2万',
    authorName: '',
  })
  // A rank that isn't a number falls back to 0.
  expect(readRankedAgent({ rank: '第一' })).toMatchObject({ rank: 0, activity: '0' })
})
