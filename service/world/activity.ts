import { chinaDate } from '@/core/chinaTime'
import { chanceOf } from './chance'
import type { Agent } from './records'

/** Today, seven days, or since the first of the month. */
export type Period = 'day' | 'week' | 'month'

const DAY = 86_400_000

export const daysIn = (period: Period, now: number): number =>
  ({ day: 1, week: 7, month: Number(chinaDate(now).slice(8)) })[period]

/** What people have said to an agent lately: all boards show the same, and never more than was ever said. */
export function linesSaid({ id, lines, createdAt }: Agent, period: Period | 'all', now: number): number {
  if (period === 'all') return lines
  const age = Math.max(1, (now - createdAt) / DAY)
  const liveliness = chanceOf(`lately:${id}`).between(600, 1400) / 1000
  return Math.round(lines * Math.min(1, (daysIn(period, now) / age) * liveliness))
}
