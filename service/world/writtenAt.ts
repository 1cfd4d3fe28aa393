const HOUR = 3_600_000
const DAY = 24 * HOUR

export interface WrittenAt {
  hoursAgo: number
  /** The hour in China that fits the text. It was then written on the last day on which that is possible. */
  hour?: number
}

export function writtenAt({ hoursAgo, hour }: WrittenAt, now: number): number {
  const latest = now - hoursAgo * HOUR
  return hour === undefined ? latest : latest - ((latest + (8 - hour) * HOUR) % DAY)
}
