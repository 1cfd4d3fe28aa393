import { chinaDay } from '@/core/chinaTime'
import { chanceOf } from './chance'

const DAY = 86_400_000
const MINUTE = 60_000

/**
 * When something happened so many days before this world began, one at least: some time between eight in the morning and
 * eleven at night in China, always the same for the same name and day. Else all of the past would lie at the minute of
 * the start.
 */
export const daysBefore = (now: number, days: number, name: string): number =>
  // eight in the morning there is midnight in UTC
  (chinaDay(now) - days) * DAY + chanceOf(`${name} ${days}`).between(0, 15 * 60) * MINUTE
