import { readTime } from '@/core/json'

const MINUTE = 60_000
const HOUR = 60 * MINUTE
export const DAY = 24 * HOUR

export const twoDigits = (number: number): string => String(number).padStart(2, '0')

/** "08:30" in the user's time zone. */
export const formatClockTime = (time: Date): string => `${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}`

/** "05-01 08:30"; nothing for no time. */
export const formatMonthDayTime = (time: Date | undefined): string =>
  time ? `${twoDigits(time.getMonth() + 1)}-${twoDigits(time.getDate())} ${formatClockTime(time)}` : ''

/** "5月1日" */
export const formatMonthDay = (time: Date): string => `${time.getMonth() + 1}月${time.getDate()}日`

/** "2025年3月8日" */
export const formatFullDate = (time: Date): string => `${time.getFullYear()}年${formatMonthDay(time)}`

/** "2024-05-01"; the phone's albums write "2024.05.01". */
export const formatDate = (time: Date, separator = '-'): string =>
  [time.getFullYear(), twoDigits(time.getMonth() + 1), twoDigits(time.getDate())].join(separator)

/** "05/01" */
export const formatShortDate = (time: Date): string => formatDate(time, '/').slice(-5)

export const isSameDay = (one: Date, other: Date): boolean => one.toDateString() === other.toDateString()

export interface AgeWords {
  /** From this number of days on, the date is shown instead of the age. */
  readonly days: number
  readonly date: (time: Date) => string
  /** Between number and word: "5 分钟前". */
  readonly space?: string
  /** "昨天" in place of "1天前". */
  readonly yesterday?: boolean
}

/** "刚刚", "5分钟前"; nothing after the first hour. */
export function formatFirstHour(time: Date, now = new Date(), space = ''): string | undefined {
  const age = now.getTime() - time.getTime()
  if (age < MINUTE) return '刚刚'
  return age < HOUR ? `${Math.floor(age / MINUTE)}${space}分钟前` : undefined
}

/** "刚刚", "5分钟前", "3小时前", "2天前", then the date. A time that is still to come is "刚刚". */
export function formatAge(time: Date, { days, date, space = '', yesterday }: AgeWords, now = new Date()): string {
  const age = now.getTime() - time.getTime()
  if (age < HOUR) return formatFirstHour(time, now, space) ?? ''
  if (age < DAY) return `${Math.floor(age / HOUR)}${space}小时前`
  if (yesterday && age < 2 * DAY) {
    const dayBefore = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1)
    // in the morning, something from 36 hours ago is from the day before yesterday
    return isSameDay(time, dayBefore) ? '昨天' : `2${space}天前`
  }
  return age < days * DAY ? `${Math.floor(age / DAY)}${space}天前` : date(time)
}

/** For comments: the date comes only after a year. */
export const formatCommentAge = (time: Date, now = new Date()): string => {
  const age = Math.floor((now.getTime() - time.getTime()) / DAY)
  const date = () => (age < 365 ? `${Math.floor(age / 30)}个月前` : formatDate(time))
  return formatAge(time, { days: 30, date }, now)
}

const monthDayAndTime = (time: Date) => `${formatShortDate(time)} ${formatClockTime(time)}`

/**
 * The age of a time that is given as text, and after a week "03/07 09:05". An unreadable text is returned unchanged.
 */
export function formatWrittenAge(text: string, now = new Date()): string {
  const time = readTime(text)
  return time ? formatAge(time, { days: 7, date: monthDayAndTime }, now) : text
}

/** "2024-03-05 09:07" for a time as the service wrote it, by the user's own clock. What is no time stays as it is. */
export function formatWrittenTime(text: string): string {
  const time = readTime(text.trim())
  return time ? `${formatDate(time)} ${formatClockTime(time)}` : text
}
