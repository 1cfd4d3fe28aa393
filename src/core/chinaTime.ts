/**
 * The service uses China's time zone: a time without a zone is China's, wherever the phone is, and days begin at
 * midnight there. App and stand-in both read and write times with these functions.
 */
const ZONE = '+08:00'
const AHEAD = 8 * 3_600_000
const DAY = 24 * 3_600_000

/** ISO-8601, also with a blank before the clock. A bare date is that day on the phone's own calendar. */
export function parseTime(text: string): Date | undefined {
  const match = /^(\d{4}-\d{2}-\d{2})(?:[T ](\d{2}:\d{2}(?::\d{2}(?:[.,]\d+)?)?)\s*(Z|[+-]\d{2}:?\d{2})?)?$/i.exec(text)
  if (!match) return undefined
  const [, day, clock, zone = ZONE] = match
  const colonZone = zone.replace(/^([+-]\d{2})(\d{2})$/, '$1:$2')
  const hour = clock ? clock.replace(',', '.').replace(/(\.\d{3})\d+$/, '$1') + colonZone : '00:00'
  const time = new Date(`${day}T${hour}`)
  return Number.isNaN(time.getTime()) ? undefined : time
}

/** Writes "2026-05-01T08:30:00.000". `toISOString` alone would be eight hours off. */
export const writeChinaTime = (time: Date | number): string =>
  new Date(Number(time) + AHEAD).toISOString().replace('Z', '')

/** "2026-05-01", the service's day at that moment. */
export const chinaDate = (time: Date | number): string => writeChinaTime(time).slice(0, 10)

/** The day as a number, for counting days: tomorrow is one more. */
export const chinaDay = (time: Date | number): number => Math.floor((Number(time) + AHEAD) / DAY)
