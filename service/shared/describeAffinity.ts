import { chinaDay } from '@/core/chinaTime'
import type { ChatMessage } from '../world/records'

const PER_MESSAGE = 1
const MOST_A_DAY = 20
const PER_LEVEL = 50

/** The affinity between a user and an agent. It grows with the user's messages, up to a limit for each day. */
export function describeAffinity(lines: readonly Pick<ChatMessage, 'from' | 'createdAt'>[], now: number) {
  const gains = new Map<number, number>()
  for (const { from, createdAt } of lines) {
    const day = chinaDay(createdAt)
    if (from === 'user') gains.set(day, Math.min((gains.get(day) ?? 0) + PER_MESSAGE, MOST_A_DAY))
  }
  const points = [...gains.values()].reduce((sum, gain) => sum + gain, 0)
  const today = gains.get(chinaDay(now)) ?? 0
  return {
    affinity: points,
    level: Math.floor(points / PER_LEVEL) + 1,
    levelProgress: points % PER_LEVEL,
    levelSpan: PER_LEVEL,
    todayGained: today,
    dailyCapReached: today >= MOST_A_DAY,
  }
}
