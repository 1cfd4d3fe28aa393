/*
 * Checks `sparkProgress` on records made by `readChatSpark`, so a case can give raw fields and
 * leave out those that don't matter to it.
 */
import { expect, test } from 'vitest'
import { readChatSpark } from '@/shared/microChat/records/spark'
import { sparkProgress } from './sparkProgress'

// The shares cover the limits: 12/30 is 0.4, 90/60 would be 1.5 and is capped at 1, and a
// denominator of 0 gives 0 instead of a division by zero.
test.each([
  [
    {
      active: true,
      level: 2,
      nextLevelName: '炽热火花',
      daysToNextLevel: 18,
      progressNumerator: 12,
      progressDenominator: 30,
    },
    '下一站 · 炽热火花',
    '12/30 天',
    0.4,
  ],
  [{ active: true, level: 4, progressNumerator: 90, progressDenominator: 60 }, '恒久火花', '90/60 天', 1],
  [{ active: true, level: 1, progressNumerator: 3, progressDenominator: 0 }, '下一站 · ', '3/0 天', 0],
  // the service still sends the progress of a spark that went out, which doesn't count
  [
    { active: false, level: 3, progressNumerator: 40, progressDenominator: 60, nextTargetDays: 3 },
    '重新点亮火花',
    '0/3 天',
    0,
  ],
])('shows the progress to the next level of the spark %j', (fields, title, count, share) => {
  // `toMatchObject` ignores the caption, which isn't listed here.
  expect(sparkProgress(readChatSpark(fields))).toMatchObject({ title, count, share })
})
