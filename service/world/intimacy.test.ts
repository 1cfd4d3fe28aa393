/*
 * Checks that `growCloser` limits each source by itself and counts afresh on a new day.
 */
import { expect, test } from 'vitest'
import { growCloser } from './intimacy'
import type { Friend } from './phone'

const DAY = 86_400_000

test('each source of intimacy has its own daily limit', () => {
  const friend = { couple: { since: 0, intimacy: 100 } } as Friend
  for (let gift = 0; gift < 5; gift++) growCloser(friend, '礼物', 20, DAY)
  // Three gifts reach the limit of 60; the last two add nothing.
  expect(friend.couple?.intimacy).toBe(160)
  growCloser(friend, '赴约', 60, DAY)
  growCloser(friend, '礼物', 20, 2 * DAY)
  // 160 + 60 + 20.
  expect(friend.couple?.intimacy).toBe(240)
})
