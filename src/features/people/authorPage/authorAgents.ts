import { pickInt } from '@/core/fields'
import { asJsonObject, isAbsent, type JsonObject, readBool, readInt, readObjectList, textOf } from '@/core/json'
import type { ListPage } from '@/core/pagedHolder'
import { stripHtmlMarkup } from '@/ui/text/stripHtmlMarkup'

export interface AuthorAgent {
  readonly agentId: string
  readonly name: string
  readonly avatarUrl: string
  readonly introduction: string
  readonly connectCount: number
  /** 0 under review, 1 public, 2 rejected, 5 private. */
  readonly status: number
  readonly pinned: boolean
  readonly contentReviewState: number | undefined
  readonly sideSummaryState: number | undefined
}

const readAuthorAgent = (item: JsonObject): AuthorAgent => ({
  agentId: textOf(item.model_id),
  name: textOf(item.model_name),
  avatarUrl: textOf(item.avatar_url),
  introduction: stripHtmlMarkup(textOf(item.model_introduction)),
  connectCount: readInt(item.connect_count),
  status: isAbsent(item.pre_status) ? (readInt(item.status) === 1 ? 1 : 5) : readInt(item.pre_status),
  pinned: !isAbsent(item.profile_pinned_at),
  contentReviewState: pickInt(item, ['content_review_state', 'contentReviewState']),
  sideSummaryState: pickInt(item, ['side_summary_state', 'sideSummaryState']),
})

/**
 * The list is either the answer itself or a field with one of several names. If the service doesn't say whether there
 * are more agents, assume so after each page that isn't empty.
 */
export function readAuthorAgentPage(data: unknown): ListPage<AuthorAgent> {
  const object = asJsonObject(data) ?? {}
  const list = Array.isArray(data) ? data : (object.records ?? object.list ?? object.data ?? object.rows)
  const flag = object.has_more ?? object.hasMore
  const items = readObjectList(list, readAuthorAgent).filter(({ agentId }) => agentId.trim())
  return { items, hasMore: isAbsent(flag) ? items.length > 0 : readBool(flag, 'trimmed') }
}
