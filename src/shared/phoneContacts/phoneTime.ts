import { parseTime } from '@/core/chinaTime'
import { pickText } from '@/core/fields'
import type { JsonObject } from '@/core/json'
import { formatClockTime, formatMonthDay, isSameDay } from '@/ui/text/times'

/** Reads a time from the phone's records. It is always China's time, even if it names another zone. */
export function readPhoneTime(item: JsonObject, keys: readonly string[]): Date | undefined {
  const text = pickText(item, keys) ?? ''
  return parseTime(text.replace(/([T ].+?)\s*(?:Z|[+-]\d{2}:?\d{2})$/i, '$1'))
}

/** "08:30" today, "昨天", "5月1日" this year, else "2024/5/1". Empty without a time. */
export function phoneTimeLabel(time: Date | undefined, now = new Date()): string {
  if (!time) return ''
  if (isSameDay(time, now)) return formatClockTime(time)
  if (isSameDay(time, new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1))) return '昨天'
  if (time.getFullYear() === now.getFullYear()) return formatMonthDay(time)
  return [time.getFullYear(), time.getMonth() + 1, time.getDate()].join('/')
}
