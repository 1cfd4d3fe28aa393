import { asJsonObject } from '@/core/json'
import type { CardType, ConversationKind } from './kinds'

/** Records by which one screen points another one at something. */

/** A conversation with an agent that has been taken down. */
export interface ConversationRef {
  readonly modelId: string
  readonly kind: ConversationKind
  readonly name?: string
  readonly avatarUrl?: string
  readonly reason: string
  readonly startedAt?: Date
  readonly firstMessage?: string
  readonly lastMessage?: string
  readonly lastActive?: Date
  readonly canChat: boolean
}

export function isConversationRef(value: unknown): value is ConversationRef {
  const record = asJsonObject(value)
  return typeof record?.modelId === 'string' && typeof record.kind === 'string' && typeof record.canChat === 'boolean'
}

/** The agent that a post recommends. */
export interface PostAgentRef {
  readonly modelId: string
  readonly name: string
  readonly avatarUrl: string
  readonly intro: string
  readonly connectCount: number
  /** Whether the poster made the agent or recommends another's. */
  readonly role?: 'AUTHOR' | 'RECOMMEND'
  readonly cardType?: CardType
  readonly contentReviewState?: number
  readonly available: boolean
  readonly unavailableReason: string
}

export function isPostAgentRef(value: unknown): value is PostAgentRef {
  const record = asJsonObject(value)
  return typeof record?.modelId === 'string' && typeof record.available === 'boolean'
}

/** The agent whose leaderboard is shown, as far as the opener knows it. */
export interface LeaderboardAgent {
  readonly modelId: string
  readonly name: string
  readonly avatarUrl: string
}

/** A chosen tag. Two tags are the same when their keys are. */
export interface TagEntry {
  readonly key: string
  readonly name: string
}
