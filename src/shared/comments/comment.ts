import { readTruthy } from '@/core/fields'
import {
  asJsonObject,
  isAbsent,
  type JsonObject,
  readInt,
  readObjectList,
  readOptionalInt,
  readOptionalText,
  readRawText,
  readTime,
  textOf,
} from '@/core/json'
import { isDeletedUserName } from '@/shared/people/deletedUser'
import { displayNameOf } from '@/shared/people/displayName'
import { readSharedMessages, type SharedMessage } from '@/shared/records/sharedMessage'
import { readTitleFromRecord, type UserTitle } from '@/shared/titles/userTitle'

/** What a comment belongs to. */
export interface CommentTarget {
  /** "model" for an agent, "story", "article" for a post. */
  readonly type: string
  readonly id: string
  /** "deziv" or "simulated" for an agent of the simulated phone. */
  readonly profileType: string
}

export interface CommentAuthor {
  readonly userId: string
  readonly avatarUrl: string
  readonly displayName: string
  /** "VIP", or an old kind of title in comments on posts. */
  readonly label: string
  readonly frameKey: string
  readonly frameUrl: string
  readonly title: UserTitle | undefined
  readonly deleted: boolean
}

/** A comment or a reply to one. */
export interface CommentRecord {
  readonly id: string
  /** The comment that this is a reply to. */
  readonly parentId: string | undefined
  /** If this replies to another reply, the name of that reply's author. */
  readonly replyUserName: string | undefined
  readonly imageUrl: string | undefined
  readonly author: CommentAuthor
  readonly content: string
  readonly createdAt: Date
  readonly likeCount: number
  readonly liked: boolean
  readonly pinned: boolean
  /** Written by the user. */
  readonly own: boolean
  /** Written by the author of the post, agent or story. */
  readonly byAuthor: boolean
  readonly canDelete: boolean
  readonly canPin: boolean
  /** Only the author can see it until it has been reviewed. */
  readonly pendingReview: boolean
  readonly sharedMessages: readonly SharedMessage[]
  readonly shareBackgroundUrl: string
}

/** A comment with its loaded replies. */
export interface CommentThread {
  readonly comment: CommentRecord
  readonly replies: readonly CommentRecord[]
  /** The number of all replies. */
  readonly total: number
  /** How many replies the service has sent. The next request starts there. */
  readonly loaded: number
  readonly expanded: boolean
  readonly loading: boolean
}

/** The comment or reply that the user is replying to. */
export interface ReplyTarget {
  readonly rootId: string
  /** Missing for a reply to the comment itself. */
  readonly replyCommentId?: string
  readonly userName: string
  readonly userId: string
}

const isPendingReview = (status: unknown): boolean => textOf(status).toUpperCase() === 'PENDING_REVIEW'

const either = (record: JsonObject, key: string, oldKey: string) =>
  textOf(isAbsent(record[key]) ? record[oldKey] : record[key])

function readCommentAuthor(record: JsonObject, targetType: string): CommentAuthor {
  const deleted = isDeletedUserName(record.user_name, readTruthy(record.user_deleted))
  const isVip = readInt(record.vip_status) > 0
  return {
    userId: textOf(record.user_id),
    avatarUrl: textOf(record.avatar_url),
    displayName: displayNameOf(record.user_name, deleted, '未知用户'),
    label: isVip ? 'VIP' : targetType === 'article' ? textOf(record.title).trim() : '',
    frameKey: either(record, 'avatar_frame_key', 'avatar_kuang'),
    frameUrl: either(record, 'avatar_frame_url', 'avatar_kuang_url'),
    title: readTitleFromRecord(record),
    deleted,
  }
}

export function readComment(record: JsonObject, targetType: string, rootId?: string): CommentRecord {
  const parent = readOptionalText(record.parent_id)
  return {
    id: textOf(record.id),
    parentId: rootId ?? (parent === '0' ? undefined : parent),
    replyUserName: rootId === undefined ? undefined : readOptionalText(record.reply_user_name),
    imageUrl: readOptionalText(record.content_url),
    author: readCommentAuthor(record, targetType),
    content: readRawText(record.content),
    createdAt: readTime(record.create_time) ?? new Date(),
    likeCount: readOptionalInt(record.like_count) ?? 0,
    liked: readTruthy(record.has_like),
    pinned: rootId === undefined && readTruthy(record.pinned),
    own: readTruthy(record.has_own),
    byAuthor: readTruthy(record.is_author),
    canDelete: readTruthy(record.can_delete),
    canPin: targetType !== 'article' && readTruthy(record.can_pin),
    pendingReview: isPendingReview(record.review_status),
    sharedMessages: readSharedMessages(record.shared_messages),
    shareBackgroundUrl: textOf(record.share_background_url).trim(),
  }
}

export const startThread = (comment: CommentRecord): CommentThread => ({
  comment,
  replies: [],
  total: 0,
  loaded: 0,
  expanded: false,
  loading: false,
})

/** Reads one entry of a page of comments. */
export function readThread(entry: JsonObject, targetType: string): CommentThread {
  const comment = readComment(asJsonObject(entry.parentComment) ?? {}, targetType)
  const replies = readObjectList(entry.replies, (reply) => readComment(reply, targetType, comment.id))
  return { ...startThread(comment), replies, total: readInt(entry.totalReplies), loaded: replies.length }
}

/** Finds the new comment in the service's answer, which can wrap it in several ways. */
export function findAddedComment(answer: unknown): JsonObject | undefined {
  const object = asJsonObject(answer)
  if (!object) return undefined
  const found = [object.parentComment, object.comment, object.replyComment].find((value) => !isAbsent(value))
  return asJsonObject(found) ?? findAddedComment(object.data ?? object.result) ?? object
}

/** The position of a comment in the list. */
export interface CommentLocation {
  readonly commentId: string
  readonly rootId: string
  /** The page that contains it or its thread, starting at 1. */
  readonly parentPage: number
  /** The number of replies before it. */
  readonly replyOffset: number
}

const MOST = 2 ** 31

/** Returns undefined if the comment no longer exists. */
export function readCommentLocation(data: JsonObject): CommentLocation | undefined {
  const text = (key: string, otherKey: string) => textOf(data[key] ?? data[otherKey]).trim()
  const whole = (key: string, otherKey: string, least: number) =>
    Math.min(MOST, Math.max(least, readInt(data[key] ?? data[otherKey], least)))
  const { found } = data
  const isFound = typeof found === 'number' ? found !== 0 : ['true', '1'].includes(textOf(found).trim().toLowerCase())
  const rootId = text('root_comment_id', 'rootCommentId')
  if (!isFound || !rootId) return undefined
  return {
    commentId: text('comment_id', 'commentId') || rootId,
    rootId,
    parentPage: whole('parent_page', 'parentPage', 1),
    replyOffset: whole('reply_offset', 'replyOffset', 0),
  }
}
