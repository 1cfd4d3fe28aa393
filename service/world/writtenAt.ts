const HOUR = 3_600_000
const DAY = 24 * HOUR

export interface WrittenAt {
  hoursAgo: number
  /** The hour of the day of which the words tell, in China: then they were written, on the last day on which that fits. */
  hour?: number
}

export function writtenAt({ hoursAgo, hour }: WrittenAt, now: number): number {
  const latest = now - hoursAgo * HOUR
  return hour === undefined ? latest : latest - ((latest + (8 - hour) * HOUR) % DAY)
}
