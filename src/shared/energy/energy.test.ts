/*
 * Tests the parser on loosely typed fields, then a check-in against a test service whose state
 * carries over from step to step.
 */
import { expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { checkIn, energyOverview, parseEnergyOverview } from '.'

const kit = runTestService({ phone: '13800000006' })

test('reads the energy overview from all versions of the service', () => {
  const overview = parseEnergyOverview({
    energy: 12.7,
    has_get: ' YES ',
    has_invite: 'no',
    signed_days: [0, 3, '5', 'x', 3],
    tasks: [{ task_code: 'SHARE', period_type: 'weekly', claimable: 2 }, { title: 'no code' }, 7],
  })
  expect(overview).toMatchObject({ energy: 12, hasClaimedToday: true, hasInvite: false, nextReward: 30 })
  // 0 and the unreadable 'x' are dropped, '5' becomes a number, and the set merges the repeated 3.
  expect([...overview.signedDays]).toEqual([3, 5])
  expect(overview.tasks).toMatchObject([{ taskCode: 'SHARE', periodType: 'WEEKLY', claimable: true, claimed: false }])
})

test('a check-in adds energy once, even if its answer is lost, and is not shown to the next user', async () => {
  await energyOverview.refresh()
  const before = energyOverview.state.get().value
  expect(before).toMatchObject({ hasClaimedToday: false, currentStreak: 3, nextReward: 40 })
  // The check-in is carried out but its answer is lost, so `checkIn` has to find it by refreshing
  // the overview.
  kit.service.faults.add({ path: '/user/check-in', times: 1, loseAnswer: true })
  expect(await checkIn()).toBe(40)
  expect(energyOverview.state.get().value).toMatchObject({
    energy: (before?.energy ?? 0) + 40,
    hasClaimedToday: true,
    currentStreak: 4,
  })
  // The overview already says claimed, so the refusal is passed on and not taken for a lost
  // answer.
  await expect(checkIn()).rejects.toThrow('今天已经签过到了')
  await kit.signIn('13800000001')
  expect(energyOverview.state.get().value).toBeUndefined()
})
