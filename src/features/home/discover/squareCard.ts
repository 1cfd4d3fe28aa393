/*
 * Turns one agent from the service's JSON into a card for the square. Missing or null fields fall
 * back to defaults, such as an empty avatar or a count of 0, but an agent without an id is an
 * error.
 */
import { type JsonObject, readInt, readText, textOf } from '@/core/json'
import { readAgentName, readTagNames } from '@/shared/agents'
import { type CardType, normalizeCardType } from '@/shared/records/kinds'
import { stripHtmlMarkup } from '@/ui/text/stripHtmlMarkup'

/** An agent in the square's grid. */
export interface SquareAgentCard {
  readonly agentId: string
  readonly agentName: string
  readonly introduction: string
  readonly avatarUrl: string
  readonly connectCount: number
  readonly tagNames: readonly string[]
  readonly cardType: CardType | undefined
}

/**
 * readAgentName supplies both the id and the name, and throws without an id. The Set drops
 * repeated tags and keeps their order.
 */
export const parseSquareCard = (object: JsonObject): SquareAgentCard => ({
  ...readAgentName(object),
  introduction: stripHtmlMarkup(textOf(object.model_introduction)),
  avatarUrl: readText(object.avatar_url),
  connectCount: readInt(object.connect_count),
  tagNames: [...new Set(readTagNames(object.tag_names))],
  cardType: normalizeCardType(object.card_type),
})
