import { chinaDay, writeChinaTime } from '@/core/chinaTime'
import { readText } from '@/core/json'
import { speakerOf } from '../words/speaker'
import { isSample } from '../world/makeWorld'
import type { Friend, Phone } from '../world/phone'
import type { Agent } from '../world/records'

/** The signature that the author has written. Sample agents use the shortest text about their life. */
export const signatureOf = (agent: Agent): string => {
  const written = agent.form?.model_sign
  if (written !== undefined || !isSample(agent)) return readText(written)
  const [shortest = ''] = speakerOf(agent).life.toSorted((one, other) => one.length - other.length)
  return shortest
}

/**
 * The number of people who have the agent as a friend. Sample agents also have invented friends: a third of the people
 * who have talked with them.
 */
export const countFriends = (phone: Phone, agent: Agent): number =>
  phone.countFriendsOf(agent) + (isSample(agent) ? Math.round(agent.connections / 3) : 0)

/** A friend in the lists from which the user chooses one for a game, a date or a letter. */
export const describeFriend = ({ agent, remark }: Friend) => ({
  modelId: agent.id,
  name: remark || agent.name,
  avatarUrl: agent.avatarUrl,
  signature: signatureOf(agent),
})

const DAY = 86_400_000

const SPARK_LEVELS: readonly [days: number, name: string][] = [
  [3, '初级火花'],
  [7, '心动火花'],
  [30, '炽热火花'],
  [60, '恒久火花'],
]

/** Describes for how many days in a row the two have talked. */
export function describeSpark({ agent, remark, since, spark }: Friend, time: number) {
  // a day without messages ends it
  const days = chinaDay(time) - chinaDay(spark.lastAt) > 1 ? 0 : spark.days
  const isActive = days >= 3
  const level = SPARK_LEVELS.filter(([least]) => days >= least).length
  const [target, nextName] = SPARK_LEVELS[level] ?? [days, '']
  return {
    modelId: agent.id,
    modelName: remark || agent.name,
    avatarUrl: agent.avatarUrl,
    friendSince: writeChinaTime(since),
    friendDays: Math.max(1, Math.ceil((time - since) / DAY)),
    streakDays: days,
    level,
    levelName: SPARK_LEVELS[level - 1]?.[1] ?? '',
    active: isActive,
    visible: spark.days >= 3,
    lastChatDate: spark.lastAt ? writeChinaTime(spark.lastAt) : null,
    nextLevelName: nextName,
    nextTargetDays: target,
    daysToNextLevel: Math.max(0, target - days),
    progressNumerator: Math.min(days, target),
    progressDenominator: target,
    recentEvents: [],
  }
}
