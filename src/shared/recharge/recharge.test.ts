/*
 * Covers both halves of the status check: how loosely typed answers are read, and that
 * `checkRechargeStatus` resolves to the open status when no usable answer arrives.
 */
import { expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { checkRechargeStatus } from '.'
import { parseRechargeStatus } from './api'

const kit = runTestService()

test.each([
  [{ enabled: '0' }, false, '充值服务维护中，请稍后再试'],
  [{ enabled: ' False ', message: ' 今晚恢复 ' }, false, '今晚恢复'],
  [{ enabled: 0 }, false, '充值服务维护中，请稍后再试'],
  [{ enabled: 2 }, true, ''],
  [{ enabled: null }, true, ''],
  [{ enabled: 'soon' }, true, ''],
])('the recharge status %j is read as enabled: %s, message: "%s"', (data, enabled, message) =>
  expect(parseRechargeStatus(data)).toEqual({ enabled, message }),
)

test('recharging stays open if its status is slow, refused or lost', async () => {
  const open = { enabled: true, message: '' }
  const path = '/api/recharge/status'
  for (const fault of [{ delay: 500 }, { refuse: { code: 500 } }, { loseAnswer: true }]) {
    // The delay of 500 ms exceeds the limit of 100 ms passed below, so the timer wins that race.
    const end = kit.service.faults.add({ path, ...fault })
    expect(await checkRechargeStatus(100)).toEqual(open)
    // Ends this fault, so that the next round meets only its own.
    end()
  }
})
