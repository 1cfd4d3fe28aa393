import { parseTime } from '@/core/chinaTime'
import { pickText } from '@/core/fields'
import type { JsonObject } from '@/core/json'
import { formatClockTime, formatMonthDay, isSameDay } from '@/ui/text/times'

/** By the hour that the service wrote: the phone's own records count as China's time, whatever zone they name. */
export function readPhoneTime(item: JsonObject, keys: readonly string[]): Date | undefined {
  const text = pickText(item, keys) ?? ''
  return parseTime(text.replace(/([T ].+?)\s*(?:Z|[+-]\d{2}:?\d{2})$/i, '$1'))
}

/** "08:30" today, "昨天", "5月1日" this year, else "2024/5/1". Nothing for no time. */
export function phoneTimeLabel(time: Date | undefined, now = new Date()): string {
  if (!time) return ''
  if (isSameDay(time, now)) return formatClockTime(time)
  if (isSameDay(time, new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1))) return '昨天'
  if (time.getFullYear() === now.getFullYear()) return formatMonthDay(time)
  return [time.getFullYear(), time.getMonth() + 1, time.getDate()].join('/')
}
