let lastMicros = 0

/**
 * The time in microseconds, for ids and revisions. Each call returns a higher number, also if the clock was set back,
 * and always one above `after`.
 */
export function nextMicros(after = 0): number {
  lastMicros = Math.max(Date.now() * 1000, lastMicros + 1, after + 1)
  return lastMicros
}
