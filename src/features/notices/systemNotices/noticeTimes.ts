/*
 * Turns the times of notices into text: separators count calendar days, while the time of a single
 * notice depends on its age. Both take `now` as a parameter, so that one moment can be used for a
 * whole list and in tests.
 */
import { DAY, formatAge, formatClockTime, formatFullDate, formatMonthDay } from '@/ui/text/times'

const startOfDay = (time: Date) => new Date(time.getFullYear(), time.getMonth(), time.getDate()).getTime()

/**
 * A day in the future gives a negative difference and so also reads as today. Six days ago is
 * still counted in days, while seven gives a date.
 */
export function daySeparatorText(day: Date, now = new Date()): string {
  // Rounded, because a day on which the clocks change is an hour longer or shorter.
  const daysAgo = Math.round((startOfDay(now) - startOfDay(day)) / DAY)
  if (daysAgo < 1) return '今天'
  if (daysAgo === 1) return '昨天'
  if (daysAgo < 7) return `${daysAgo}天前`
  return day.getFullYear() === now.getFullYear() ? formatMonthDay(day) : formatFullDate(day)
}

const shortDate = (time: Date) => `${time.getMonth() + 1}/${time.getDate()} ${formatClockTime(time)}`

export const noticeTimeText = (time: Date, now = new Date()): string =>
  formatAge(time, { days: 1, date: shortDate }, now)

export const noticeDetailTime = (time: Date): string => `${formatFullDate(time)} ${formatClockTime(time)}`
