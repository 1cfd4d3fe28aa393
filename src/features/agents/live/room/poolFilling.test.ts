import { expect, test } from 'vitest'
import { type FillingDeed, judgeFilling } from './poolFilling'

// 50 coins were paid into a pool of 100, and the answer got lost
test.each<[string, wanted: number, pool: number, mayStillLand: boolean, FillingDeed]>([
  ['the same amount is sent again if the pool is unchanged', 50, 100, true, 'pay'],
  ['another amount waits while the payment may still arrive', 60, 100, true, 'wait'],
  ["another amount is paid if the payment can't arrive any more", 60, 100, false, 'pay'],
  ["the same amount isn't paid again if the payment has arrived", 50, 150, true, 'done'],
  ['the user is asked before paying another amount if the payment has arrived', 60, 150, true, 'ask'],
  ['the user is asked before paying another amount if the payment has arrived late', 60, 150, false, 'ask'],
  ['the user is asked if the payment has arrived and a lucky bag was sent', 50, 130, true, 'ask'],
  ['the user is asked if the pool has shrunk', 60, 80, false, 'ask'],
])('after a payment without an answer, %s', (_, wanted, pool, mayStillLand, deed) => {
  expect(judgeFilling(wanted, { amount: 50, before: 100 }, pool, mayStillLand)).toBe(deed)
})
