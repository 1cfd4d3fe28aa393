import { pickInt, pickTextOr, readTruthy } from '@/core/fields'
import { isAbsent, type JsonObject, readTime } from '@/core/json'

/** Shows on how many consecutive days the user and an agent have talked. The service counts them. */
export interface ChatSpark {
  readonly agentId: string
  readonly agentName: string
  readonly avatarUrl: string
  readonly friendSince: Date | undefined
  readonly friendDays: number
  readonly streakDays: number
  /** 1 to 4, or 0 if there is none. */
  readonly level: number
  readonly levelName: string
  /** Whether the spark is burning. */
  readonly active: boolean
  /** Whether there has ever been a spark. Without `active`, it has gone out. */
  readonly visible: boolean
  readonly lastChatDate: Date | undefined
  readonly nextLevelName: string
  readonly nextTargetDays: number
  readonly daysToNextLevel: number
  readonly progressNumerator: number
  readonly progressDenominator: number
}

export function readChatSpark(fields: JsonObject): ChatSpark {
  const text = (...keys: string[]) => pickTextOr(fields, keys)
  const number = (fallback: number, ...keys: string[]) => pickInt(fields, keys) ?? fallback
  const isOn = (...keys: string[]) => readTruthy(keys.map((key) => fields[key]).find((value) => !isAbsent(value)))
  return {
    agentId: text('modelId', 'model_id'),
    agentName: text('modelName', 'model_name'),
    avatarUrl: text('avatarUrl', 'avatar_url'),
    friendSince: readTime(fields.friendSince ?? fields.friend_since),
    friendDays: number(1, 'friendDays', 'friend_days'),
    streakDays: number(0, 'streakDays', 'spark_days'),
    level: number(0, 'level', 'spark_level'),
    levelName: text('levelName', 'level_name'),
    active: isOn('active', 'spark_active'),
    visible: isOn('visible', 'spark_visible'),
    lastChatDate: readTime(fields.lastChatDate ?? fields.last_chat_date),
    nextLevelName: text('nextLevelName', 'next_level_name'),
    nextTargetDays: number(3, 'nextTargetDays', 'next_target_days'),
    daysToNextLevel: number(0, 'daysToNextLevel', 'days_to_next_level'),
    progressNumerator: number(0, 'progressNumerator', 'progress_numerator'),
    progressDenominator: number(3, 'progressDenominator', 'progress_denominator'),
  }
}
