import { chinaDate, chinaDay } from '@/core/chinaTime'
import { chanceOf } from './chance'
import type { Agent } from './records'

/** Today, seven days, or since the first of the month. */
export type Period = 'day' | 'week' | 'month'

export const daysIn = (period: Period, now: number): number =>
  ({ day: 1, week: 7, month: Number(chinaDate(now).slice(8)) })[period]

/**
 * The number of messages to an agent in a recent period, before the stand-in was started. It is the same all day, and
 * never more than the agent's total.
 */
export function countPastMessages({ id, pastLines, createdAt }: Agent, period: Period | 'all', now: number): number {
  if (period === 'all') return pastLines
  const age = Math.max(1, chinaDay(now) - chinaDay(createdAt))
  const liveliness = chanceOf(`lately:${id}`).between(600, 1400) / 1000
  return Math.round(pastLines * Math.min(1, (daysIn(period, now) / age) * liveliness))
}

/** The number of messages to an agent in a period, as all boards show it. */
export const countMessagesTo = (agent: Agent, period: Period | 'all', now: number): number =>
  countPastMessages(agent, period, now) + agent.lines - agent.pastLines
