import { chinaDay } from '@/core/chinaTime'
import type { Friend } from './phone'

/** What increases a couple's intimacy, with the most points per day for each. */
export const INTIMACY_A_DAY = { 聊天: 20, 赴约: 120, 信件: 50, 游戏: 60, 礼物: 60, 互动: 30 }

/** Adds points to a couple's intimacy. Does nothing for other friends. */
export function growCloser({ couple }: Friend, by: keyof typeof INTIMACY_A_DAY, points: number, now: number) {
  if (!couple) return
  const today = chinaDay(now)
  const gains = couple.gains?.day === today ? couple.gains : { day: today, by: {} }
  const before = gains.by[by] ?? 0
  const after = Math.min(before + points, INTIMACY_A_DAY[by])
  gains.by[by] = after
  couple.gains = gains
  couple.intimacy += after - before
}
