import { expect, test } from 'vitest'
import { formatAge, formatCommentAge, formatMonthDay, formatWrittenTime } from './times'

const now = new Date(2024, 3, 6, 12)
const ago = (seconds: number) => new Date(now.getTime() - seconds * 1000)
const day = 86_400

test.each([
  [-100, '刚刚'],
  [59, '刚刚'],
  [60, '1分钟前'],
  [3599, '59分钟前'],
  [3600, '1小时前'],
  [day, '1天前'],
  [29 * day, '29天前'],
  [30 * day, '1个月前'],
  [364 * day, '12个月前'],
  [365 * day, '2023-04-07'],
])('the age of a comment made %i seconds ago is shown as "%s"', (seconds, text) =>
  expect(formatCommentAge(ago(seconds), now)).toBe(text),
)

test('a list can set after how many days the date is shown, and in which format', () => {
  const words = { days: 7, date: formatMonthDay, space: ' ' }
  expect([6, 7].map((days) => formatAge(ago(days * day), words, now))).toEqual(['6 天前', '3月30日'])
})

test('a stored time is shown without its seconds, and other text as it is', () => {
  const written = ['2025-03-04 05:06:07', '2025-03-03T21:06:07Z', '上周', '', '--']
  expect(written.map(formatWrittenTime)).toEqual(['2025-03-04 05:06', '2025-03-04 05:06', '上周', '', '--'])
})
