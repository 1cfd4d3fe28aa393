import { DAY } from '@/ui/text/times'

const startOfDay = (time: Date): number => new Date(time.getFullYear(), time.getMonth(), time.getDate()).getTime()

/** Counts calendar days. The first day is day 1. */
export const countDaysTogether = (since: Date, now = new Date()): number =>
  // a day on which the clocks change isn't 24 hours long
  Math.round((startOfDay(now) - startOfDay(since)) / DAY) + 1

const MILESTONES = [7, 30, 52, 100, 200, 300, 365, 500, 520, 730, 1000, 1095, 1314]

export interface Anniversary {
  readonly day: number
  readonly daysLeft: number
}

/** After the last milestone, there is an anniversary every 365 days. */
export function findNextAnniversary(days: number): Anniversary {
  const day = MILESTONES.find((milestone) => days < milestone) ?? (Math.floor(days / 365) + 1) * 365
  return { day, daysLeft: day - days }
}
