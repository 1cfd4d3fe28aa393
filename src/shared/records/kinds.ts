import { isAbsent, readText, textOf } from '@/core/json'

/** Where a conversation is held: in the app itself or in the simulated phone's messenger. */
export type ConversationKind = 'ORDINARY' | 'DEZIV'

const conversationKinds: Record<string, ConversationKind> = { ORDINARY: 'ORDINARY', DEZIV: 'DEZIV' }

export const readConversationKind = (value: unknown, fallback: ConversationKind = 'ORDINARY'): ConversationKind =>
  conversationKinds[textOf(value).trim().toUpperCase()] ?? fallback

/** Cards that are more than one agent. An agent without a card type is talked to one to one. */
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
