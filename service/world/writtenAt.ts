const HOUR = 3_600_000
const DAY = 24 * HOUR

export interface WrittenAt {
  hoursAgo: number
  /** The hour in China that fits the text. The time is then the latest such hour that is at least `hoursAgo`. */
  hour?: number
}

export function writtenAt({ hoursAgo, hour }: WrittenAt, now: number): number {
  const latest = now - hoursAgo * HOUR
  return hour === undefined ? latest : latest - ((latest + (8 - hour) * HOUR) % DAY)
}
