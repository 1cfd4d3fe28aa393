/*
 * Checks which messages count as requests for a reminder, and which title and time are read from
 * them. The clock is a fixed argument with an explicit offset, so the results depend neither on
 * the day of the run nor on the machine's time zone.
 */
import { expect, test } from 'vitest'
import { asksForReminder, writeReminder } from './reminders'

// a Thursday
const NOW = Date.parse('2026-12-31T22:40:00+08:00')

test.each([
  ['明天七点叫我起床', 'alarm', '起床', '2027-01-01 07:00:00'],
  ['周五下午三点提醒我开会', 'event', '开会', '2027-01-01 15:00:00'],
  ['下周一 9:05 提醒我交报告', 'event', '交报告', '2027-01-04 09:05:00'],
  ['周四早上八点半叫我', 'alarm', '起床', '2027-01-07 08:30:00'],
  ['今晚十二点提醒我许愿！', 'event', '许愿', '2027-01-01 00:00:00'],
  ['后天晚上8点一刻提醒我吃药吧', 'event', '吃药', '2027-01-02 20:15:00'],
  ['二十五分钟后叫我', 'alarm', '起床', '2026-12-31 23:05:00'],
  ['一个半小时后提醒我', 'event', '提醒', '2027-01-01 00:10:00'],
  ['明天叫我起床', 'alarm', '起床', '2027-01-01 07:30:00'],
  ['提醒我带伞', 'event', '带伞', '2027-01-01 19:00:00'],
])('the message “%s” becomes a reminder with the right title and time', (text, kind, title, time) => {
  expect(asksForReminder(text)).toBe(true)
  expect(writeReminder(text, NOW)).toMatchObject({ kind, title, time })
})

// At 00:20 on January 2, the day that counts as today is still January 1, so "明天" leads to 07:30
// on January 2, not January 3.
test('shortly after midnight, "明天早上" is the morning that comes next', () => {
  const { time } = writeReminder('明天早上七点半叫我起床', Date.parse('2027-01-02T00:20:00+08:00'))
  expect(time).toBe('2027-01-02 07:30:00')
})

test.each(['他们都叫我阿明', '你可以叫我小满', '谢谢你提醒我', '你提醒我了'])(
  'the message “%s” is not a request for a reminder',
  (text) => {
    expect(asksForReminder(text)).toBe(false)
  },
)
