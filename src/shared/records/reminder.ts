import { parseTime } from '@/core/chinaTime'
import { asJsonObject, parseJson, textOf } from '@/core/json'
import { formatClockTime, formatDate, formatMonthDay } from '@/ui/text/times'

/** An alarm or an event that an agent proposes in the simulated messenger. */
export interface ReminderEntry {
  readonly kind: 'alarm' | 'event'
  readonly title: string
  readonly time: Date
  readonly note: string
}

/** Returns undefined if the content isn't a reminder. The message is then shown as text. */
export function parseReminderEntry(content: string): ReminderEntry | undefined {
  try {
    const object = asJsonObject(parseJson(content.trim()))
    const [kind, title, when, note] = [object?.kind, object?.title, object?.time, object?.note].map((value) =>
      textOf(value).trim(),
    )
    const time = parseTime(when ?? '')
    if (!time || (kind !== 'alarm' && kind !== 'event')) return undefined
    return { kind, title: title ?? '', time, note: note ?? '' }
  } catch {
    return undefined
  }
}

const NEAR_DAYS = ['今天', '明天', '后天']

export function reminderTimeLabel(time: Date, now = new Date()): string {
  // in UTC each day has 24 hours, so this counts the days correctly when summer time begins or ends
  const dayOf = (date: Date) => Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / 86_400_000
  const near = NEAR_DAYS[dayOf(time) - dayOf(now)]
  return `${near ?? formatMonthDay(time)} ${formatClockTime(time)}`
}

const KINDS = { alarm: '[闹钟]', event: '[日程]' }

/** For one line of a list. */
export const previewReminder = ({ kind, title, time }: ReminderEntry): string =>
  `${KINDS[kind]} ${reminderTimeLabel(time)} ${title}`.trimEnd()

/** For archives. Contains the date, because "明天" would be wrong later. */
export const describeReminder = ({ kind, title, time, note }: ReminderEntry): string =>
  [KINDS[kind], formatDate(time), formatClockTime(time), title, note].filter(Boolean).join(' ')
