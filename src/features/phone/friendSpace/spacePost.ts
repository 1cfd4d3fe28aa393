/*
 * Turns the raw JSON of posts, comments and likes into read-only records, and builds the display
 * texts for likers and times. `readSpacePosts` finds the list in an answer and has each entry read
 * by `readSpacePost`, which leaves the writer, images, likers and comments to the smaller readers.
 * No state is kept here: `spacePosts.ts` holds the records and replaces them with changed copies
 * when a like or comment is added.
 */
import { pickText, pickTextOr, readTruthy } from '@/core/fields'
import {
  asJsonObject,
  type JsonObject,
  readInt,
  readObjectList,
  readRawText,
  readSideList,
  readText,
  readTime,
} from '@/core/json'
import { requireId } from '@/core/requireId'
import { findList } from '@/shared/microChat/records/findList'
import { formatClockTime, formatMonthDay, isSameDay } from '@/ui/text/times'

export interface SpaceLiker {
  /** True for the user, false for agents. */
  readonly isUser: boolean
  /**
   * A like that the user has just given carries the id `me` until the post is loaded again, so
   * `isUser` is the way to recognise the user.
   */
  readonly id: string
  readonly name: string
}

interface Writer {
  readonly isAgent: boolean
  readonly id: string
  readonly name: string
  readonly avatarUrl: string | undefined
}

export interface SpaceComment {
  readonly id: string
  readonly author: Writer
  readonly text: string
  /** The author of the comment that this one replies to. */
  readonly replyToName: string | undefined
  /**
   * If this is undefined, `formatSpaceTime` gives an empty text.
   */
  readonly createdAt: Date | undefined
}

/** A post by the user or by an agent. */
export interface SpacePost {
  readonly id: string
  readonly author: Writer & { readonly role: string }
  readonly text: string
  readonly location: string
  readonly createdAt: Date | undefined
  /** The time as formatted by the service. */
  readonly timeText: string
  /**
   * Holds no empty texts and no duplicates.
   */
  readonly images: readonly string[]
  readonly isMine: boolean
  readonly isLiked: boolean
  readonly likeCount: number
  /**
   * Read from its own field and not derived from `comments`, so whoever adds a comment has to
   * raise it too.
   */
  readonly commentCount: number
  readonly likers: readonly SpaceLiker[]
  readonly comments: readonly SpaceComment[]
}

/**
 * Any other type number counts as not being an agent, for writers as well as for likers.
 */
const AGENT = 1

/**
 * The role is the prefix of the field names: with `commenter`, the name is read from
 * `commenter_name` and the type from `commenter_type`.
 */
const readWriter = (fields: JsonObject, role: 'author' | 'commenter'): Writer => ({
  isAgent: readInt(fields[`${role}_type`]) === AGENT,
  id: readText(fields[`${role}_id`]),
  name: readText(fields[`${role}_name`], '好友'),
  avatarUrl: pickText(fields, [`${role}_avatar_url`]),
})

const readLiker = (fields: JsonObject): SpaceLiker => ({
  isUser: readInt(fields.liker_type) !== AGENT,
  id: readText(fields.liker_id),
  name: readText(fields.liker_name, '好友'),
})

/**
 * `reply_to_name` is only used if `reply_to_id` gives a non-empty text, so a name without an id
 * doesn't make the comment a reply.
 */
export const readSpaceComment = (fields: JsonObject): SpaceComment => ({
  id: requireId(fields.comment_id),
  author: readWriter(fields, 'commenter'),
  text: readRawText(fields.content),
  replyToName: readText(fields.reply_to_id) ? pickText(fields, ['reply_to_name']) : undefined,
  createdAt: readTime(fields.create_time),
})

/**
 * An entry is either an object with the address under one of several keys, or a plain value that
 * is read as text itself.
 */
function readImage(item: unknown): string {
  const fields = asJsonObject(item)
  return fields ? pickTextOr(fields, ['image_url', 'imageUrl', 'url', 'path']) : readText(item)
}

/**
 * Images are filtered and then put through a Set, which keeps the first of equal texts: a, empty,
 * b, a becomes a, b. If `images` isn't an array, the list is empty. `create_time` is read twice,
 * as a Date and as the text that the service wrote.
 */
export const readSpacePost = (fields: JsonObject): SpacePost => ({
  id: requireId(fields.dynamic_id),
  author: { ...readWriter(fields, 'author'), role: readText(fields.author_role, '澜汀') },
  text: readRawText(fields.content),
  location: readText(fields.location),
  createdAt: readTime(fields.create_time),
  timeText: readText(fields.create_time),
  images: Array.isArray(fields.images) ? [...new Set(fields.images.map(readImage).filter(Boolean))] : [],
  isMine: readTruthy(fields.is_mine),
  isLiked: readTruthy(fields.has_liked),
  likeCount: readInt(fields.like_count),
  commentCount: readInt(fields.comment_count),
  likers: readObjectList(fields.likes, readLiker),
  comments: readSideList(fields.comments, readSpaceComment),
})

export const readSpacePosts = (answer: unknown): SpacePost[] =>
  readObjectList(findList(answer, ['result', 'data', 'list', 'records', 'rows', 'items']), readSpacePost)

const NAMED_LIKERS = 4

/** "小林、阿青觉得很赞" */
export function summarizeLikers(likers: readonly SpaceLiker[]): string {
  // With six likers, the first four names are followed by "等 6 人", which is the total and not the
  // remainder. With four or fewer, the names stand alone.
  const names = likers.slice(0, NAMED_LIKERS).map(({ name }) => name)
  return `${names.join('、')}${likers.length > NAMED_LIKERS ? `等 ${likers.length} 人` : ''}觉得很赞`
}

/** "今天 09:05", "3月7日 09:05", "2025年3月7日 09:05" */
export function formatSpaceTime(time: Date | undefined, now = new Date()): string {
  if (!time) return ''
  // The current year is left out. For a post of today the year isn't used at all, because "今天"
  // replaces the whole date.
  const year = time.getFullYear() === now.getFullYear() ? '' : `${time.getFullYear()}年`
  return `${isSameDay(time, now) ? '今天' : year + formatMonthDay(time)} ${formatClockTime(time)}`
}
