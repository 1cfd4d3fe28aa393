import { ApiException } from '@/core/api'
import { type JsonObject, parseWhole, readObjectList, readOptionalRawText, readText, textOf } from '@/core/json'
import { requireId } from '@/core/requireId'
import { type CardType, normalizeCardType } from '@/shared/records/kinds'
import { stripHtmlMarkup } from '@/ui/text/stripHtmlMarkup'

/** An agent from the recommendations, for a card that fills the screen. */
export interface AgentCard {
  readonly agentId: string
  readonly agentName: string
  readonly introduction: string
  readonly cardType: CardType | undefined
  readonly tagNames: readonly string[]
  /** Counts are texts, as the service writes them, such as "1.2万". */
  readonly commentCount: string
  readonly likeCount: string
  /** A CSS color. */
  readonly backgroundColor: string
  readonly avatarUrl: string | undefined
  readonly backgroundVideoUrl: string
  readonly authorId: string | undefined
  /** The state of its safety check, see `shared/contentReview`. Undefined if the service doesn't say. */
  readonly reviewState: number | undefined
}

const UNREADABLE = '智能体推荐数据格式异常'
export const unreadableAgents = () => new ApiException(UNREADABLE)

/** What all records of an agent contain. */
export const readAgentName = (object: JsonObject) => ({
  agentId: requireId(object.model_id, UNREADABLE),
  agentName: readText(object.model_name, '未命名智能体'),
})

export const readTagNames = (value: unknown): string[] =>
  readObjectList(value, ({ name }) => textOf(name).trim()).filter(Boolean)

const NO_COLOR = '#17141fff'

/** The service writes "#RRGGBB" or "AARRGGBB"; CSS wants the alpha last. */
export function parseCardColor(text: string): string {
  const digits = text.replaceAll('#', '').trim()
  if (!/^[\da-f]{1,8}$/i.test(digits)) return NO_COLOR
  const argb = (digits.length === 6 ? `FF${digits}` : digits).padStart(8, '0')
  return `#${argb.slice(2)}${argb.slice(0, 2)}`.toLowerCase()
}

export function parseAgentCard(object: JsonObject): AgentCard {
  return {
    ...readAgentName(object),
    introduction: stripHtmlMarkup(textOf(object.model_introduction)),
    cardType: normalizeCardType(object.card_type),
    tagNames: readTagNames(object.tag_names),
    commentCount: readOptionalRawText(object.comment_count) ?? '0',
    likeCount: readOptionalRawText(object.like_count) ?? '0',
    backgroundColor: parseCardColor(textOf(object.background_color)),
    avatarUrl: readOptionalRawText(object.avatar_url),
    backgroundVideoUrl: textOf(object.background_video_url),
    authorId: readOptionalRawText(object.author_id),
    reviewState: parseWhole(textOf(object.content_review_state ?? object.contentReviewState)),
  }
}

/** Leaves rounded counts such as "1.2万" as they are. */
function adjustCount(text: string, by: 1 | -1): string {
  const count = parseWhole(text)
  return count === undefined ? text : String(Math.max(0, count + by))
}

export const adjustLikeCount = <C extends AgentCard>(card: C, agentId: string, voted: boolean): C =>
  card.agentId === agentId ? { ...card, likeCount: adjustCount(card.likeCount, voted ? 1 : -1) } : card

export const adjustCommentCount = <C extends AgentCard>(card: C, agentId: string, by: 1 | -1): C =>
  card.agentId === agentId ? { ...card, commentCount: adjustCount(card.commentCount, by) } : card
