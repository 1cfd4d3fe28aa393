/*
 * Describes the records that the search shows and reads them from the service's JSON. The readers
 * fill gaps with stock names, so that views needn't handle missing fields, but an object without
 * an id is refused by `requireId`. The same `UNREADABLE_…` text serves for a refused id here and
 * for a malformed answer in `api.ts`, so the user reads one message for both.
 */
import { isAbsent, type JsonObject, readInt, readText, textOf } from '@/core/json'
import { requireId } from '@/core/requireId'
import { type CardType, normalizeCardType } from '@/shared/records/kinds'
import { stripHtmlMarkup } from '@/ui/text/stripHtmlMarkup'

export interface AgentResult {
  /**
   * The literal type lets a check of `isAgent` narrow a `SearchResult` to one of its two records,
   * and so decide between `connectCount` and `fanCount`.
   */
  readonly isAgent: true
  readonly id: string
  readonly name: string
  readonly avatarUrl: string
  readonly introduction: string
  readonly connectCount: number
  readonly cardType: CardType | undefined
}

export interface PlayerResult {
  readonly isAgent: false
  readonly id: string
  readonly name: string
  readonly avatarUrl: string
  readonly introduction: string
  readonly fanCount: number
}

export type SearchResult = AgentResult | PlayerResult

/** One of the agents that are searched for most. */
export interface HotAgent {
  readonly agentId: string
  readonly agentName: string
  readonly avatarUrl: string
  readonly motto: string
  readonly searchCount: number
  readonly cardType: CardType | undefined
}

export const UNREADABLE_AGENTS = '智能体搜索数据格式异常'
export const UNREADABLE_PLAYERS = '用户搜索数据格式异常'
export const UNREADABLE_HOT_AGENTS = '热门智能体数据格式异常'

/**
 * Markup is removed here, once per record, because the row shows the introduction as plain text,
 * where tags would be visible.
 */
export const readAgentResult = (object: JsonObject): AgentResult => ({
  isAgent: true,
  id: requireId(object.model_id, UNREADABLE_AGENTS),
  name: readText(object.model_name, '未命名智能体'),
  avatarUrl: textOf(object.avatar_url),
  introduction: stripHtmlMarkup(textOf(object.model_introduction)),
  connectCount: readInt(object.connect_count),
  cardType: normalizeCardType(object.card_type),
})

/**
 * An absent introduction becomes the stock sentence, while an empty one stays empty.
 * `SearchPlayerRow` relies on this difference when it leaves the line out.
 */
export const readPlayerResult = (object: JsonObject): PlayerResult => ({
  isAgent: false,
  id: requireId(object.user_id, UNREADABLE_PLAYERS),
  name: readText(object.user_name, '未命名用户'),
  avatarUrl: textOf(object.avatar_url),
  introduction: isAbsent(object.user_introduce) ? '这个用户很懒，还没有自我介绍哦' : textOf(object.user_introduce),
  fanCount: readInt(object.fan_count),
})

export const readHotAgent = (object: JsonObject): HotAgent => ({
  agentId: requireId(object.model_id, UNREADABLE_HOT_AGENTS),
  agentName: readText(object.model_name, '未命名智能体'),
  avatarUrl: textOf(object.avatar_url),
  motto: textOf(object.model_motto),
  searchCount: readInt(object.search_number),
  cardType: normalizeCardType(object.card_type),
})
