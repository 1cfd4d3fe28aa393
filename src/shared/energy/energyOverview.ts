/*
 * Turns the service's loosely typed answer into a complete, read-only overview.
 * `parseEnergyOverview` gives missing fields a default and has `parseEnergyTask` read the entries
 * of the task list. Where a field is read under two spellings, the camel-case one wins unless it
 * is null or missing.
 */
import { chinaDate } from '@/core/chinaTime'
import { readTruthy } from '@/core/fields'
import { type JsonObject, readInt, readObjectList, readText } from '@/core/json'

export interface EnergyTask {
  /**
   * `parseEnergyOverview` drops tasks whose code is empty.
   */
  readonly taskCode: string
  readonly title: string
  readonly description: string
  /**
   * In upper case, and DAILY if the service sends none.
   */
  readonly periodType: string
  readonly currentProgress: number
  readonly targetProgress: number
  readonly rewardEnergy: number
  readonly claimable: boolean
  readonly claimed: boolean
}

/** The user's balance, daily check-in and tasks. */
export interface EnergyOverview {
  readonly energy: number
  /** Copper coins. */
  readonly accountBalance: number
  /**
   * Read from `has_get`. `checkIn` relies on it to tell whether a check-in with a lost answer was
   * done.
   */
  readonly hasClaimedToday: boolean
  readonly visitCode: string
  readonly hasInvite: boolean
  readonly userName: string
  readonly avatarUrl: string
  readonly currentStreak: number
  readonly longestStreak: number
  readonly nextReward: number
  /**
   * If this is 0, `checkIn` uses the growth of `energy` instead: from 100 to 140 gives 40.
   */
  readonly lastCheckInReward: number
  readonly calendarYear: number
  /** 1 to 12. */
  readonly calendarMonth: number
  /**
   * Holds only numbers above 0; unreadable entries are dropped and repeated ones merged.
   */
  readonly signedDays: ReadonlySet<number>
  readonly tasks: readonly EnergyTask[]
}

/** The reward for the first day of a streak. */
const FIRST_REWARD = 30

function parseEnergyTask(item: JsonObject): EnergyTask {
  return {
    taskCode: readText(item.taskCode ?? item.task_code),
    title: readText(item.title),
    description: readText(item.description),
    periodType: readText(item.periodType ?? item.period_type, 'DAILY').toUpperCase(),
    currentProgress: readInt(item.currentProgress ?? item.current_progress),
    targetProgress: readInt(item.targetProgress ?? item.target_progress),
    rewardEnergy: readInt(item.rewardEnergy ?? item.reward_energy),
    claimable: readTruthy(item.claimable),
    claimed: readTruthy(item.claimed),
  }
}

export function parseEnergyOverview(object: JsonObject): EnergyOverview {
  const signedDays = object.signedDays ?? object.signed_days
  // The fallback for a missing calendar is today in China, not on the device: 2025-03-09 gives
  // 2025 and 3, so the month already counts from 1.
  const [year, month] = chinaDate(Date.now()).split('-').map(Number)
  return {
    energy: readInt(object.energy),
    accountBalance: readInt(object.account_balance),
    hasClaimedToday: readTruthy(object.has_get),
    visitCode: readText(object.visit_code),
    hasInvite: readTruthy(object.has_invite),
    userName: readText(object.user_name),
    avatarUrl: readText(object.avatar_url),
    currentStreak: readInt(object.currentStreak ?? object.current_streak),
    longestStreak: readInt(object.longestStreak ?? object.longest_streak),
    nextReward: readInt(object.nextReward ?? object.next_reward, FIRST_REWARD),
    lastCheckInReward: readInt(object.lastCheckInReward ?? object.last_check_in_reward),
    calendarYear: readInt(object.calendarYear ?? object.calendar_year, year),
    calendarMonth: readInt(object.calendarMonth ?? object.calendar_month, month),
    signedDays: new Set(
      Array.isArray(signedDays) ? signedDays.map((day) => readInt(day)).filter((day) => day > 0) : [],
    ),
    tasks: readObjectList(object.tasks, parseEnergyTask).filter((task) => task.taskCode !== ''),
  }
}
