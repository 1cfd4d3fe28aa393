/*
 * Checks that earnings are read from mixed spellings and types, and what counts as a history.
 */
import { expect, test } from 'vitest'
import { hasRewardHistory, parseCreatorRewards } from './api'

test('reads earnings with the field names of all versions of the service', () => {
  // Here 1 and 'true' are read as true, '35' as 35 and 'many' as 0. The bare 7 isn't an object and
  // is left out.
  const summary = parseCreatorRewards({
    has_unsettled_activity: 1,
    hasTodayActivity: 'true',
    totalRewardEnergy: 0,
    recent_settlements: [{ reward_energy: '35' }, { settlementDate: '2026-03-01', reward_energy: 'many' }, 7],
  })
  expect(summary).toMatchObject({ hasUnsettledActivity: true, hasTodayActivity: true })
  expect(summary.recentSettlements).toEqual([
    { date: '-', rewardEnergy: 35 },
    { date: '2026-03-01', rewardEnergy: 0 },
  ])
  expect([hasRewardHistory(summary), hasRewardHistory(parseCreatorRewards({}))]).toEqual([true, false])
})
