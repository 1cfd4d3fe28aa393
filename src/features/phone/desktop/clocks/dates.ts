/**
 * Helpers for local dates; the weekday characters begin with Sunday because `getDay()` counts from
 * there, so 3 gives 星期三.
 */
const WEEKDAYS = [...'日一二三四五六']

export const startOfDay = (time: Date): number =>
  new Date(time.getFullYear(), time.getMonth(), time.getDate()).getTime()

export const weekdayOf = (time: Date): string => `星期${WEEKDAYS[time.getDay()]}`

export const twoDigits = (value: number): string => String(value).padStart(2, '0')
