import { pickTextOr } from '@/core/fields'
import {
  asJsonObject,
  isAbsent,
  type JsonObject,
  readInt,
  readOptionalInt,
  readTime,
  textOf,
  timeAt,
} from '@/core/json'
import type { AppTarget } from '@/core/router'
import { isDeletedUserName } from '@/shared/people/deletedUser'
import { displayNameOf } from '@/shared/people/displayName'
import { readTitleFromRecord, type UserTitle } from '@/shared/titles/userTitle'

/** The user who has caused a notice. */
export interface NoticePerson {
  readonly userId: string
  readonly name: string
  readonly avatarUrl: string
  readonly frameKey: string
  readonly frameUrl: string
  readonly title: UserTitle | undefined
  readonly deleted: boolean
}

/** A deleted account only has a placeholder name. */
export function readPerson(record: JsonObject): NoticePerson {
  const deleted = isDeletedUserName(record.user_name, isYes(record.user_deleted ?? record.userDeleted))
  const unlessDeleted = (value: unknown) => (deleted ? '' : textOf(value))
  return {
    userId: textOf(record.user_id),
    name: displayNameOf(record.user_name, deleted, '用户'),
    avatarUrl: unlessDeleted(record.avatar_url),
    frameKey: unlessDeleted(record.avatar_frame_key),
    frameUrl: unlessDeleted(record.avatar_frame_url),
    title: deleted ? undefined : readTitleFromRecord(record),
    deleted,
  }
}

export const isYes = (value: unknown): boolean =>
  value === true || value === 1 || ['1', 'true'].includes(textOf(value).trim().toLowerCase())

export type NoticeTarget = 'story' | 'post' | 'phoneAgent' | 'agent'

/** A comment on something that the user has created, or a reply to the user's comment. */
export interface CommentNotice {
  readonly id: string
  readonly person: NoticePerson
  readonly isReply: boolean
  readonly content: string
  readonly commentDeleted: boolean
  readonly createdAt: Date
  readonly read: boolean
  readonly target: NoticeTarget
  readonly sourceTitle: string
  /** Opens the comment. Undefined if it was deleted or if the app doesn't know its page. */
  readonly place: AppTarget | undefined
}

/** A time with ten digits is in seconds, all others are in milliseconds. */
function readNoticeTime(value: unknown): Date {
  const number = readOptionalInt(value)
  const time = number === undefined ? readTime(value) : timeAt(`${number}`.length === 10 ? number * 1000 : number)
  return time ?? new Date()
}

/** 1 and 2 are for agents, 3 and 4 for agents of the simulated phone, 5 and 6 for posts. Even numbers are replies. */
const KINDS = [1, 2, 3, 4, 5, 6]

/** Throws for an unknown type, so that such notices are left out. */
export function readCommentNotice(record: JsonObject): CommentNotice {
  const kind = readInt(record.type)
  if (!KINDS.includes(kind)) throw new Error(`Unknown comment notice type: ${kind}`)
  const either = (key: string, otherKey: string) => (isAbsent(record[key]) ? record[otherKey] : record[key])
  const usualType = kind > 4 ? 'article' : kind < 3 ? 'model' : ''
  const targetType = pickTextOr(record, ['target_type', 'targetType'], usualType).toLowerCase()
  const profileType = textOf(either('profile_type', 'profileType')).trim().toLowerCase()
  const isOnPhone = ['deziv', 'simulated', 'phone'].includes(profileType) || kind === 3 || kind === 4
  const isPost = targetType === 'article' || targetType === 'post'
  const commentDeleted = isYes(either('comment_deleted', 'commentDeleted'))
  const targetId = textOf(record.target_id)
  const commentId = textOf(record.comment_id)

  function findPlace(): AppTarget | undefined {
    if (commentDeleted || !targetId || !commentId) return undefined
    const comment = { initial_comment_id: commentId }
    if (targetType === 'story') return ['/storyComment', { story_id: targetId, ...comment }]
    if (isPost) return ['/communityComment', { post_id: targetId, ...comment }]
    if (targetType !== 'model') return undefined
    const profile_type = isOnPhone ? 'deziv' : 'casual'
    return ['/agentComment', { model_id: targetId, target_type: 'model', profile_type, ...comment }]
  }
  return {
    id: textOf(record.id),
    person: readPerson(record),
    isReply: kind % 2 === 0,
    content: commentDeleted ? '该评论已被删除' : textOf(record.content),
    commentDeleted,
    createdAt: readNoticeTime(either('created_at', 'create_time')),
    read: isYes(either('is_read', 'has_read')),
    target: targetType === 'story' ? 'story' : isPost ? 'post' : isOnPhone ? 'phoneAgent' : 'agent',
    sourceTitle: commentDeleted || isPost ? '' : textOf(record.source_title).trim(),
    place: findPlace(),
  }
}

const LIST_KEYS = ['list', 'records', 'rows', 'items', 'data', 'result']

/** Finds the list at any depth of the answer. */
function findList(data: unknown): readonly unknown[] | undefined {
  if (Array.isArray(data)) return data
  const object = asJsonObject(data)
  for (const key of object ? LIST_KEYS : []) {
    const found = findList(object?.[key])
    if (found) return found
  }
  return undefined
}

/** Returns whether there are more pages, if a field at any depth of the answer tells. `page` counts from 1. */
function findMore(data: unknown, page: number): boolean | undefined {
  const object = asJsonObject(data)
  if (!object) return undefined
  const pick = (...keys: string[]) => keys.map((key) => object[key]).find((value) => !isAbsent(value))
  const said = textOf(pick('hasMore', 'has_more', 'more')).toLowerCase()
  if (['true', '1', 'false', '0'].includes(said)) return said === 'true' || said === '1'
  const total = readOptionalInt(pick('total', 'totalCount', 'count'))
  const size = readInt(pick('pageSize', 'page_size', 'size', 'limit'), 10)
  if (total !== undefined && size > 0) return page * size < total
  for (const value of Object.values(object)) {
    const found = findMore(value, page)
    if (found !== undefined) return found
  }
  return undefined
}

export function readNoticePage(data: unknown, page: number) {
  const items = (findList(data) ?? []).flatMap((entry) => {
    const record = asJsonObject(entry)
    try {
      return record ? [readCommentNotice(record)] : []
    } catch (error) {
      console.debug('无法识别的评论通知：', error)
      return []
    }
  })
  return { items, hasMore: findMore(data, page) ?? items.length >= 10 }
}
