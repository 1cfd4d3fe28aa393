import { isAbsent, readText, textOf } from '@/core/json'

/** A conversation in the app itself (`ORDINARY`) or in the simulated phone's messenger (`DEZIV`). */
export type ConversationKind = 'ORDINARY' | 'DEZIV'

const conversationKinds: Record<string, ConversationKind> = { ORDINARY: 'ORDINARY', DEZIV: 'DEZIV' }

export const readConversationKind = (value: unknown, fallback: ConversationKind = 'ORDINARY'): ConversationKind =>
  conversationKinds[textOf(value).trim().toUpperCase()] ?? fallback

/** The special kinds of cards. An ordinary agent has none. */
export type CardType = 'GROUP' | 'GAME' | 'LIVE'

export function normalizeCardType(value: unknown): CardType | undefined {
  const text = isAbsent(value) ? '' : textOf(value).trim().toUpperCase()
  return text === 'GROUP' || text === 'GAME' || text === 'LIVE' ? text : undefined
}

export type InsightFeature = 'impression' | 'diary' | 'conversationStory'

export function readInsightFeature(value: unknown): InsightFeature {
  const text = readText(value).toUpperCase()
  if (text === 'DIARY') return 'diary'
  return text === 'CONVERSATION_STORY' ? 'conversationStory' : 'impression'
}
