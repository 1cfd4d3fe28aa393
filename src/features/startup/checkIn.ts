/*
 * Turns a loosely typed answer into a `CheckInOffer`, taking the camelCase spelling of each number
 * first and the snake_case one when that is null or absent.
 */
import { ApiException } from '@/core/api'
import { asJsonObject, readBool, readInt, readOptionalInt } from '@/core/json'

/** What the energy centre says about today's check-in. */
export interface CheckInOffer {
  readonly hasCheckedIn: boolean
  readonly streak: number
  /**
   * 60 when `readOptionalInt` yields nothing.
   */
  readonly nextReward: number
  readonly lastReward: number
}

export function parseCheckInOffer(data: unknown): CheckInOffer {
  const object = asJsonObject(data)
  if (!object) throw new ApiException('能量中心返回数据异常')
  return {
    hasCheckedIn: readBool(object.has_get, 'trimmed'),
    streak: readInt(object.currentStreak ?? object.current_streak),
    nextReward: readOptionalInt(object.nextReward ?? object.next_reward) ?? 60,
    lastReward: readInt(object.lastCheckInReward ?? object.last_check_in_reward),
  }
}
