import type { EnergyOverview } from '@/shared/energy'

const WEEK_REWARDS = [30, 30, 40, 40, 40, 60, 70]

export interface StreakDay {
  readonly day: number
  readonly reward: number
  readonly state: 'done' | 'today' | 'later'
}

const rest = (number: number, by: number) => ((number % by) + by) % by

/** The seven days of the current round. Rewards start again after each round. */
export function streakDays({
  currentStreak,
  hasClaimedToday,
}: Pick<EnergyOverview, 'currentStreak' | 'hasClaimedToday'>): StreakDay[] {
  const filled = hasClaimedToday ? rest(currentStreak - 1, 7) + 1 : rest(currentStreak, 7)
  return WEEK_REWARDS.map((reward, index) => {
    const day = index + 1
    const isToday = !hasClaimedToday && day === filled + 1
    return { day, reward, state: day <= filled ? 'done' : isToday ? 'today' : 'later' }
  })
}

/** The number of empty cells before the first day of the month (weeks begin on Monday), and the number of days. */
export const monthShape = (year: number, month: number) => ({
  lead: rest(new Date(year, month - 1, 1).getDay() - 1, 7),
  days: new Date(year, month, 0).getDate(),
})
