/*
 * Turns one element of the service's answer into a card for the square. Required texts and the
 * count are checked strictly, while introduction, tags and kind are cleaned up. The square parses
 * a page in one go, so a single broken element fails that load.
 */
import { ApiException } from '@/core/api'
import { isAbsent, type JsonObject, textOf } from '@/core/json'
import { readTagNames, requireText } from '@/shared/agents'
import { type CardType, normalizeCardType } from '@/shared/records/kinds'
import { stripHtmlMarkup } from '@/ui/text/stripHtmlMarkup'

/** An agent in the square's grid. */
export interface SquareAgentCard {
  readonly modelId: string
  readonly modelName: string
  readonly introduction: string
  readonly avatarUrl: string
  readonly connectCount: number
  readonly tagNames: readonly string[]
  readonly cardType: CardType | undefined
}

/** Fails on an element without what a card can't do without. */
export function parseSquareCard(object: JsonObject): SquareAgentCard {
  // An absent count becomes 0, but one that is there must be a whole number: '3' or 1.5 throws.
  const count = isAbsent(object.connect_count) ? 0 : object.connect_count
  if (typeof count !== 'number' || !Number.isInteger(count)) throw new ApiException('智能体推荐数据格式异常')
  return {
    modelId: requireText(object.model_id),
    modelName: requireText(object.model_name),
    introduction: stripHtmlMarkup(textOf(object.model_introduction)),
    avatarUrl: requireText(object.avatar_url),
    connectCount: count,
    tagNames: [...new Set(readTagNames(object.tag_names))],
    cardType: normalizeCardType(object.card_type),
  }
}
