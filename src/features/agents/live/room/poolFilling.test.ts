import { expect, test } from 'vitest'
import { type FillingDeed, judgeFilling } from './poolFilling'

// 50 coins were paid into a pool of 100, and the answer got lost
test.each<[string, wanted: number, pool: number, mayStillLand: boolean, FillingDeed]>([
  ['the same once more is a repeat', 50, 100, true, 'pay'],
  ['another amount waits for it', 60, 100, true, 'wait'],
  ['another amount, when it can’t arrive any more', 60, 100, false, 'pay'],
  ['it has arrived', 50, 150, true, 'done'],
  ['it has arrived, and another amount is wanted', 60, 150, true, 'ask'],
  ['it has arrived late, and another amount is wanted', 60, 150, false, 'ask'],
  ['a bag was sent as well', 50, 130, true, 'ask'],
  ['only a bag was sent, or both', 60, 80, false, 'ask'],
])('%s', (_, wanted, pool, mayStillLand, deed) => {
  expect(judgeFilling(wanted, { amount: 50, before: 100 }, pool, mayStillLand)).toBe(deed)
})
