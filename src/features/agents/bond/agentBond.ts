/*
 * Turns the service's answer into a bond and derives from it whether there is a history and how
 * many days it has lasted.
 */
import { asJsonObject, readInt, readRawText, readTime } from '@/core/json'

/** The user's history with an agent. */
export interface AgentBond {
  readonly agentName: string
  readonly avatarUrl: string
  readonly backgroundUrl: string
  readonly firstMetAt: Date | undefined
  readonly messageCount: number
  readonly affinity: number
  readonly level: number
  readonly activityValue: number
}

/**
 * Data that isn't an object gives a bond of defaults instead of an error. The level depends on the
 * key being there, not on its value.
 */
export function readAgentBond(data: unknown): AgentBond {
  const object = asJsonObject(data) ?? {}
  return {
    agentName: readRawText(object.modelName),
    avatarUrl: readRawText(object.avatarUrl),
    backgroundUrl: readRawText(object.backgroundUrl),
    firstMetAt: readTime(object.firstMetAt),
    messageCount: readInt(object.messageCount),
    affinity: readInt(object.affinity),
    level: 'level' in object ? readInt(object.level) : 1,
    activityValue: readInt(object.activityValue),
  }
}

/** Whether there is a history to show. */
export const hasBegun = ({ firstMetAt, messageCount }: AgentBond): boolean =>
  firstMetAt !== undefined || messageCount > 0

const DAY = 86_400_000

/** The first day counts as 1. */
export function daysKnown({ firstMetAt }: Pick<AgentBond, 'firstMetAt'>, now = new Date()): number {
  if (!firstMetAt) return 0
  // Counts full spans of 24 hours, not calendar days: 23 hours give 1, 25 hours give 2. A date in
  // the future is raised to 0 first and so gives 1.
  return Math.max(0, Math.floor((now.getTime() - firstMetAt.getTime()) / DAY)) + 1
}
