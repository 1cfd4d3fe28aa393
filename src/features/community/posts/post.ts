/*
 * Turns the service's loosely typed records into the posts, polls and agents that the screens use.
 * `parsePostList` reads lists with `parsePost`, which leaves the nested poll and agent to their
 * own parsers. `parsePostDetail` starts from the same result and replaces the fields that can have
 * other names on a single post. Missing fields get defaults, and a record without an id becomes
 * undefined or is left out.
 */
import { readTruthy, readUnlessNo } from '@/core/fields'
import {
  asJsonObject,
  type JsonObject,
  readInt,
  readObjectList,
  readOptionalInt,
  readOptionalRawText,
  readRawText,
  readText,
  readTime,
  textOf,
} from '@/core/json'
import { isDeletedUserName } from '@/shared/people/deletedUser'
import { displayNameOf } from '@/shared/people/displayName'
import { normalizeCardType } from '@/shared/records/kinds'
import type { PostAgentRef } from '@/shared/records/references'
import { readTitleFromRecord, type UserTitle } from '@/shared/titles/userTitle'
import { stripHtmlMarkup } from '@/ui/text/stripHtmlMarkup'

export interface PollOption {
  readonly optionId: string
  readonly text: string
  readonly voteCount: number
}

export interface PostPoll {
  readonly question: string
  /** Never empty. */
  readonly options: readonly PollOption[]
  /** How many people have voted. */
  readonly totalVotes: number
  /** Whether the user has voted. */
  readonly voted: boolean
  readonly closed: boolean
  /**
   * Marks the user's choice in the results. Undefined matches no option, because options without
   * an id are dropped.
   */
  readonly myOptionId: string | undefined
}

/**
 * A change needs a new object: `PostCards` compares posts by identity and wouldn't render a post
 * again that was changed in place.
 */
export interface CommunityPost {
  readonly postId: string
  readonly authorName: string
  readonly authorId: string
  readonly authorDeleted: boolean
  readonly authorAvatarUrl: string
  readonly createdAt: Date
  readonly likeCount: number
  readonly commentCount: number
  readonly content: string
  /** The post's picture. */
  readonly contentUrl: string | undefined
  readonly authorFrameKey: string
  readonly authorFrameUrl: string
  readonly authorTitle: UserTitle | undefined
  readonly official: boolean
  readonly pinned: boolean
  readonly poll: PostPoll | undefined
  /** Only its author can see it. */
  readonly private: boolean
  /** "APPROVED", "PENDING_REVIEW" … */
  readonly reviewStatus: string
  readonly agent: PostAgentRef | undefined
}

/**
 * Stricter than `readTruthy`, since only true and the number 1 count, not the text '1'.
 */
const isSet = (value: unknown) => value === true || value === 1

/**
 * A missing or unreadable count becomes 0, as 1.5 does.
 */
const countOf = (value: unknown) => readOptionalInt(value) ?? 0

/**
 * Line breaks count as spaces too, so '你 \n 好' becomes '你 好'.
 */
const collapseSpaces = (text: string) => text.replace(/\s+/g, ' ').trim()

/** Returns an introduction in one line, without markup. */
export const readIntro = (value: unknown): string => collapseSpaces(stripHtmlMarkup(readText(value)))

export function parsePostAgent(value: unknown): PostAgentRef | undefined {
  const agent = asJsonObject(value)
  const agentId = readText(agent?.model_id)
  // Without an id the agent can neither be opened nor chatted with, so the post is shown without
  // it.
  if (!agent || !agentId) return undefined
  // Case and outer spaces don't matter, so ' author ' gives AUTHOR. Any other badge leaves the
  // role undefined.
  const badge = textOf(agent.badge).trim().toUpperCase()
  return {
    agentId,
    name: readText(agent.name, '智能体'),
    avatarUrl: readText(agent.avatar_url),
    intro: readIntro(agent.intro),
    connectCount: readInt(agent.connect_count),
    role: badge === 'AUTHOR' || badge === 'RECOMMEND' ? badge : undefined,
    cardType: normalizeCardType(agent.card_type),
    contentReviewState: readOptionalInt(agent.content_review_state),
    available: readUnlessNo(agent.available),
    unavailableReason: readText(agent.unavailable_reason),
  }
}

export function parsePostPoll(value: unknown): PostPoll | undefined {
  const poll = asJsonObject(value)
  // The poll's id only proves that there is a poll. It isn't kept, because votes are sent with the
  // post's id.
  if (!poll || !textOf(poll.poll_id)) return undefined
  // An option needs its id for the vote and as the key of its row, so options without one are
  // dropped.
  const options = readObjectList(poll.options, (option) => ({
    optionId: textOf(option.option_id),
    text: readRawText(option.option_text),
    voteCount: readInt(option.vote_count),
  })).filter(({ optionId }) => optionId !== '')
  // Keeps the promise that `options` is never empty. The post then has no poll at all.
  if (options.length === 0) return undefined
  return {
    question: readRawText(poll.question),
    options,
    totalVotes: readInt(poll.total_votes),
    voted: poll.voted === true,
    closed: poll.closed === true,
    myOptionId: readOptionalRawText(poll.my_option_id),
  }
}

/**
 * Doesn't reject anything itself: a missing id becomes an empty `postId`, which the callers have
 * to check. A missing time becomes the moment of parsing, and a missing review status counts as
 * approved.
 */
const parsePost = (post: JsonObject): CommunityPost => ({
  postId: textOf(post.post_id),
  authorName: displayNameOf(post.author_name),
  authorId: textOf(post.author_id),
  authorDeleted: isSet(post.author_deleted),
  authorAvatarUrl: textOf(post.author_avatar_url),
  createdAt: readTime(post.create_at) ?? new Date(),
  likeCount: countOf(post.post_like_count),
  commentCount: countOf(post.post_comment_count),
  content: readRawText(post.content),
  contentUrl: readOptionalRawText(post.content_url),
  authorFrameKey: textOf(post.author_avatar_frame_key),
  authorFrameUrl: textOf(post.author_avatar_frame_url),
  authorTitle: readTitleFromRecord(post),
  official: isSet(post.is_official),
  pinned: textOf(post.pinned_at) !== '',
  poll: parsePostPoll(post.poll),
  private: textOf(post.visibility).toUpperCase() === 'PRIVATE',
  reviewStatus: textOf(post.review_status).trim().toUpperCase() || 'APPROVED',
  agent: parsePostAgent(post.agent),
})

/**
 * The filter runs after parsing, so the result can be shorter than the received list. `pageOf`
 * therefore counts the received records.
 */
export const parsePostList = (value: unknown): CommunityPost[] =>
  readObjectList(value, parsePost).filter(({ postId }) => postId !== '')

/** A post on its own page, with additional fields. */
export interface PostDetail extends CommunityPost {
  /**
   * Known for a single post only, as `CommunityPost` has no such field.
   */
  readonly liked: boolean
  /** The user follows the post's author. */
  readonly following: boolean
  readonly isSelf: boolean
}

/**
 * The order is the priority.
 */
const PICTURE_KEYS = ['image_url', 'content_url', 'cover_url', 'post_image']

function readPicture(post: JsonObject): string | undefined {
  // The search ends at the first value that isn't null or undefined, even if it is empty. With an
  // empty `image_url` and `images` of ['a.jpg'], the result is 'a.jpg'.
  const single = readText(PICTURE_KEYS.map((key) => post[key]).find((value) => value !== null && value !== undefined))
  if (single) return single
  const several = post.images ?? post.image_urls
  // An empty text also becomes undefined, so callers have one value for "no picture".
  return (Array.isArray(several) && readText(several[0])) || undefined
}

/** Versions of the service use different names for the same field. The first name that exists counts. */
export function parsePostDetail(data: unknown): PostDetail | undefined {
  const post = asJsonObject(data)
  if (!post || !textOf(post.post_id)) return undefined
  // Looks for the name, not for a usable value: a field that exists but is null still wins over
  // the later names. A record with just `likes: 3` gives 3.
  const pick = (...keys: string[]) => post[keys.find((key) => key in post) ?? '']
  // Combines the name and the flag. The result also goes into `displayNameOf`, so a deleted author
  // without a name is shown as '已注销用户'.
  const authorDeleted = isDeletedUserName(post.author_name, readTruthy(post.author_deleted))
  // The spread has to come first, because the fields after it replace those that `parsePost` read
  // under the names used in lists.
  return {
    ...parsePost(post),
    authorName: displayNameOf(post.author_name, authorDeleted),
    authorDeleted,
    contentUrl: readPicture(post),
    likeCount: readInt(pick('post_like_count', 'likes')),
    commentCount: readInt(pick('post_comment_count', 'comments_count')),
    createdAt: readTime(pick('create_time', 'create_at')) ?? new Date(),
    liked: readTruthy(pick('has_like', 'is_liked')),
    following: readTruthy(pick('has_follow', 'is_following')),
    isSelf: readTruthy(pick('is_self', 'isSelf')),
  }
}
