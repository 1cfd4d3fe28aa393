/**
 * Turns the time of a notice into Chinese text, by the clock and time zone of the device. Headings
 * count calendar days, while `noticeTimeText` counts elapsed time: at 01:00, a notice from 23:00
 * is "2小时前" and yet belongs under "昨天".
 */
const MINUTE = 60_000
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR

const twoDigits = (number: number) => String(number).padStart(2, '0')
const clockOf = (time: Date) => `${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}`

/**
 * A number, since two Date objects are never equal under `===`.
 */
const startOfDay = (time: Date) => new Date(time.getFullYear(), time.getMonth(), time.getDate()).getTime()

export const isSameDay = (one: Date, other: Date): boolean => startOfDay(one) === startOfDay(other)

/** Over the notices of a day. */
export function daySeparatorText(day: Date, now = new Date()): string {
  // A day on which the clocks change is an hour longer or shorter.
  const daysAgo = Math.round((startOfDay(now) - startOfDay(day)) / DAY)
  // Days after today give a negative count and also end up here.
  if (daysAgo < 1) return '今天'
  if (daysAgo === 1) return '昨天'
  if (daysAgo < 7) return `${daysAgo}天前`
  const date = `${day.getMonth() + 1}月${day.getDate()}日`
  return day.getFullYear() === now.getFullYear() ? date : `${day.getFullYear()}年${date}`
}

export function noticeTimeText(time: Date, now = new Date()): string {
  const elapsed = now.getTime() - time.getTime()
  // Also covers a time slightly ahead of the device's clock.
  if (elapsed < MINUTE) return '刚刚'
  if (elapsed < HOUR) return `${Math.floor(elapsed / MINUTE)}分钟前`
  if (elapsed < DAY) return `${Math.floor(elapsed / HOUR)}小时前`
  return `${time.getMonth() + 1}/${time.getDate()} ${clockOf(time)}`
}

export const noticeDetailTime = (time: Date): string =>
  `${time.getFullYear()}年${time.getMonth() + 1}月${time.getDate()}日 ${clockOf(time)}`
