import { expect, test } from 'vitest'
import { countUse, findNight, findReminder, startUsage } from './usage'

const MINUTE = 60_000
const at = (hour: number, minute = 0) => new Date(2027, 0, 15, hour, minute).getTime()

test.each([
  ['time in the foreground counts as use', 1, true, 61],
  ['time while the phone sleeps does not count as use', 25, true, 60],
  ['a break of half an hour keeps the time of use', 30, false, 60],
  ['a longer break resets the time of use', 31, false, 0],
  ['setting the clock back keeps the time of use', -10, true, 60],
])('%s', (_, minutes, wasInFront, used) => {
  const before = { ...startUsage(at(12)), used: 60 * MINUTE }
  expect(countUse(before, at(12, minutes), wasInFront).used).toBe(used * MINUTE)
})

test('the hours from 23:00 to 6:00 belong to the same night', () => {
  expect([findNight(at(22, 59)), findNight(at(6))]).toEqual([undefined, undefined])
  expect(findNight(at(23))).toBe(findNight(at(24 + 5, 59)))
  expect(findNight(at(23))).not.toBe(findNight(at(5)))
})

test('the reminder of long use comes before that of the late hour, and each comes once', () => {
  const late = { ...startUsage(at(23, 30)), night: 'Friday', usedTonight: 15 * MINUTE }
  expect(findReminder({ ...late, used: 250 * MINUTE, toldPeriods: 1 })).toEqual({ kind: 'usage', used: 240 * MINUTE })
  expect(findReminder({ ...late, used: 250 * MINUTE, toldPeriods: 2 })).toEqual({ kind: 'night' })
  expect(findReminder({ ...late, toldNight: 'Friday' })).toBeUndefined()
  expect(findReminder({ ...late, usedTonight: 14 * MINUTE })).toBeUndefined()
})
