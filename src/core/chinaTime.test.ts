import { expect, test } from 'vitest'
import { chinaDate, chinaDay, parseTime, writeChinaTime } from './chinaTime'

test('a time without a time zone is read and written as China time on any phone', () => {
  const evening = Date.UTC(2024, 4, 1, 12)
  expect(writeChinaTime(evening)).toBe('2024-05-01T20:00:00.000')
  for (const text of [
    '2024-05-01 20:00',
    '2024-05-01T20:00:00.000',
    '2024-05-01T12:00:00Z',
    '2024-05-01T09:00:00-0300',
  ])
    expect(parseTime(text)?.getTime(), text).toBe(evening)
  expect(parseTime('2026-01-02T03:04:05.123456Z')?.getTime()).toBe(Date.UTC(2026, 0, 2, 3, 4, 5, 123))
  expect(['', 'soon', '2024-13-01'].map(parseTime)).toEqual([undefined, undefined, undefined])
  // a birthday is the same day everywhere
  expect(parseTime('2026-01-02')).toEqual(new Date(2026, 0, 2))
})

test("the service's day begins at midnight in China", () => {
  const midnight = Date.UTC(2026, 0, 1, 16)
  expect([midnight - 1, midnight].map(chinaDate)).toEqual(['2026-01-01', '2026-01-02'])
  expect(chinaDay(midnight) - chinaDay(midnight - 1)).toBe(1)
})
