import { readTruthy } from '@/core/fields'
import { type JsonObject, readInt, readText, textOf } from '@/core/json'
import type { CommentTarget } from '@/shared/comments/comment'

/** "MUTUAL" only allows users who follow the author and whom the author follows. */
export type Permission = 'ALL' | 'MUTUAL'

export interface CommentPermission {
  readonly agentId: string
  readonly permission: Permission
  readonly canComment: boolean
  /** The user is the author of the agent. */
  readonly isAuthor: boolean
  readonly commentsClosed: boolean
  /** Why the user may not comment. */
  readonly reason: string
}

export interface CommentSettings {
  readonly agentId: string
  readonly commentsClosed: boolean
  /** The user may close and open the comments. */
  readonly canManage: boolean
  /** The red packets that ended when the comments were closed, and the coins that were returned for them. */
  readonly endedRedPacketCount: number
  readonly refundedAmount: number
}

const either = (record: JsonObject, key: string, otherKey: string) => record[key] ?? record[otherKey]

function readBoolOr(value: unknown, fallback: boolean): boolean {
  const word = textOf(value).trim().toLowerCase()
  if (['false', '0', 'no'].includes(word)) return false
  return readTruthy(value) || fallback
}

export const readCommentPermission = (record: JsonObject, agentId: string): CommentPermission => ({
  agentId: readText(either(record, 'model_id', 'modelId'), agentId),
  permission: textOf(record.permission).trim().toUpperCase() === 'MUTUAL' ? 'MUTUAL' : 'ALL',
  canComment: readBoolOr(either(record, 'can_comment', 'canComment'), true),
  isAuthor: readTruthy(either(record, 'is_author', 'isAuthor')),
  commentsClosed: readTruthy(either(record, 'comments_closed', 'commentsClosed')),
  reason: readText(record.reason),
})

export const readCommentSettings = (record: JsonObject, agentId: string): CommentSettings => ({
  agentId: readText(either(record, 'model_id', 'modelId'), agentId),
  commentsClosed: readTruthy(either(record, 'comments_closed', 'commentsClosed')),
  canManage: readTruthy(either(record, 'can_manage', 'canManage') ?? either(record, 'is_author', 'isAuthor')),
  endedRedPacketCount: readInt(either(record, 'ended_red_packet_count', 'endedRedPacketCount')),
  refundedAmount: readInt(either(record, 'refunded_amount', 'refundedAmount')),
})

/** Stories and agents of the simulated phone have neither settings nor red packets. */
export const isManageable = ({ type, id, profileType }: CommentTarget): boolean =>
  type.trim().toLowerCase() === 'model' &&
  !['deziv', 'simulated'].includes(profileType.trim().toLowerCase()) &&
  id.trim() !== ''

/** Also true for closed comments, because the page has a separate message for them. */
export const canWriteComment = (permission: CommentPermission | undefined): boolean =>
  !permission || permission.isAuthor || permission.commentsClosed || permission.canComment

export const permissionDeniedText = (permission: CommentPermission | undefined): string =>
  permission?.reason.trim() || '作者设置了仅互相关注的用户可以评论'

export function closingResultMessage(
  { refundedAmount, endedRedPacketCount }: CommentSettings,
  isClosed: boolean,
): string {
  if (!isClosed) return '评论区已重新打开'
  if (refundedAmount > 0) return `评论区已关闭，红包剩余的 ${refundedAmount} 铜币已退回给你`
  return endedRedPacketCount > 0 ? '评论区已关闭，进行中的红包已结束' : '评论区已关闭'
}
