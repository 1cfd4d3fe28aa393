import { chinaDay } from '@/core/chinaTime'
import { chanceOf } from './chance'

const DAY = 86_400_000
const MINUTE = 60_000

/**
 * Returns a time between 8:00 and 23:00 in China, at least one day ago. It is always the same for the same name and
 * day. Without this, everything in the past would have happened at the time of day at which the stand-in was started.
 */
export const daysBefore = (now: number, days: number, name: string): number =>
  // 8:00 in China is midnight in UTC
  (chinaDay(now) - days) * DAY + chanceOf(`${name} ${days}`).between(0, 15 * 60) * MINUTE
