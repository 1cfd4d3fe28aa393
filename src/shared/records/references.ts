import { asJsonObject, type JsonObject } from '@/core/json'
import type { CardType, ConversationKind } from './kinds'

/** In records that are stored on devices, the agent's id is called `modelId`. */
function nameAgent(value: unknown): JsonObject {
  const { modelId: agentId, ...record } = asJsonObject(value) ?? {}
  return { agentId, ...record }
}

/** A conversation with an agent that has been taken down. */
export interface ConversationRef {
  readonly agentId: string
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

export function readConversationRef(value: unknown): ConversationRef | undefined {
  const record = nameAgent(value)
  const isOne =
    typeof record.agentId === 'string' && typeof record.kind === 'string' && typeof record.canChat === 'boolean'
  return isOne ? (record as unknown as ConversationRef) : undefined
}

/** The agent that a post recommends. */
export interface PostAgentRef {
  readonly agentId: string
  readonly name: string
  readonly avatarUrl: string
  readonly intro: string
  readonly connectCount: number
  /** Whether the post's author has made the agent or recommends somebody else's. */
  readonly role?: 'AUTHOR' | 'RECOMMEND'
  readonly cardType?: CardType
  readonly contentReviewState?: number
  readonly available: boolean
  readonly unavailableReason: string
}

export function readPostAgentRef(value: unknown): PostAgentRef | undefined {
  const record = nameAgent(value)
  const isOne = typeof record.agentId === 'string' && typeof record.available === 'boolean'
  return isOne ? (record as unknown as PostAgentRef) : undefined
}

export const writePostAgentRef = ({ agentId, ...agent }: PostAgentRef): JsonObject => ({ modelId: agentId, ...agent })

/** The agent whose leaderboard is opened. */
export interface LeaderboardAgent {
  readonly agentId: string
  readonly name: string
  readonly avatarUrl: string
}

/** A selected tag. Tags with the same key are the same. */
export interface TagEntry {
  readonly key: string
  readonly name: string
}
