let lastMicros = 0

/**
 * Microseconds for ids and revisions. Clocks tick in milliseconds and can be set back: this one only goes on. `after`
 * is a number that it must exceed.
 */
export function nextMicros(after = 0): number {
  lastMicros = Math.max(Date.now() * 1000, lastMicros + 1, after + 1)
  return lastMicros
}
