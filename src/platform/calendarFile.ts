export interface CalendarEvent {
  readonly title: string
  readonly description: string
  /** In milliseconds since 1970. */
  readonly begin: number
  readonly end: number
}

const writeTime = (time: number) => new Date(time).toISOString().replace(/[-:]|\.\d+/g, '')

/** A line may have 75 bytes, and a character up to four: longer texts continue on lines that begin with a space. */
const writeText = (name: string, text: string) =>
  `${name}:${text.replace(/[\\;,]/g, '\\$&').replace(/\r?\n|\r/g, '\\n')}`.replace(/.{18}(?=.)/gu, '$&\r\n ')

/**
 * An event in the format that all calendars read, with a reminder at its beginning. Saved again, the same event
 * replaces the first one.
 */
export function writeCalendarFile({ title, description, begin, end }: CalendarEvent): string {
  const lines = [
    'BEGIN:VCALENDAR',
    'VERSION:2.0',
    'PRODID:-//lanting//reminder//ZH',
    'BEGIN:VEVENT',
    writeText('UID', `${begin}-${title}`),
    `DTSTAMP:${writeTime(Date.now())}`,
    `DTSTART:${writeTime(begin)}`,
    `DTEND:${writeTime(end)}`,
    writeText('SUMMARY', title),
    ...(description ? [writeText('DESCRIPTION', description)] : []),
    'BEGIN:VALARM',
    'ACTION:DISPLAY',
    'TRIGGER:PT0M',
    writeText('DESCRIPTION', title),
    'END:VALARM',
    'END:VEVENT',
    'END:VCALENDAR',
  ]
  return lines.map((line) => `${line}\r\n`).join('')
}
