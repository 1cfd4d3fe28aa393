/*
 * Checks which message contents count as reminders and how a reminder's day is named relative to a
 * fixed current time.
 */
import { expect, test } from 'vitest'
import { parseReminderEntry, reminderTimeLabel } from './reminder'

test('reads a valid reminder, and returns undefined for other messages', () => {
  const read = (object: object) => parseReminderEntry(JSON.stringify(object))
  const time = '2026-05-01 08:05'
  expect(read({ kind: 'alarm', time, title: ' 起床 ' })).toEqual({
    kind: 'alarm',
    title: '起床',
    time: new Date(2026, 4, 1, 8, 5),
    note: '',
  })
  // The kind must match exactly, so "Alarm" fails, and a reminder needs a time that can be parsed.
  for (const other of [{ kind: 'Alarm', time }, { kind: 'event', time: '明天' }, { kind: 'event' }, []])
    expect(read(other)).toBeUndefined()
  expect(parseReminderEntry('记得吃饭')).toBeUndefined()
})

test('the time of a reminder names today, tomorrow and the day after tomorrow', () => {
  const now = new Date(2026, 11, 30, 23, 50)
  // `Date` carries extra days over: 32 December is 1 January, two days after the 30th, and so
  // still "后天".
  const label = (day: number, hour = 7) => reminderTimeLabel(new Date(2026, 11, day, hour, 5), now)
  expect([30, 31, 32, 33, 29].map((day) => label(day))).toEqual([
    '今天 07:05',
    '明天 07:05',
    '后天 07:05',
    '1月2日 07:05',
    '12月29日 07:05',
  ])
})
