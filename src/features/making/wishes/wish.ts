/*
 * Defines what a wish is and turns the service's records into it, with defaults for missing
 * fields. It also holds the rules that the board and the composer share: the categories, how times
 * are shown and when a draft is long enough to publish.
 */
import { type JsonObject, readInt, readText, readTime, textOf } from '@/core/json'
import { requireId } from '@/core/requireId'
import { DELETED_USER_NAME, isDeletedUserName } from '@/shared/people/deletedUser'
import { readTitleFromRecord, type UserTitle } from '@/shared/titles/userTitle'
import { formatAge, formatMonthDay } from '@/ui/text/times'

export const CATEGORIES = ['体验优化', '聊天玩法', '微聊应用', '创作工具', '其他'] as const
export type WishCategory = (typeof CATEGORIES)[number]

export type WishSort = 'LATEST' | 'POPULAR'

/** A feature that a user would like the app to have. */
export interface FeatureWish {
  readonly id: string
  /** Empty if the account was deleted. */
  readonly userId: string
  readonly userName: string
  readonly avatarUrl: string
  readonly frameId: string
  readonly frameUrl: string
  readonly userTitle: UserTitle | undefined
  /**
   * A plain string, not a `WishCategory`, because the service's text is taken over without
   * comparing it with the list.
   */
  readonly category: string
  readonly title: string
  readonly content: string
  readonly status: string
  readonly officialReply: string
  readonly officialReplyTime: Date | undefined
  readonly createTime: Date | undefined
  readonly supportCount: number
  readonly isSupported: boolean
  readonly isOwn: boolean
}

/**
 * Accepts 1, true and the text 'true'. Everything else is a no, including a missing value and the
 * text '1'.
 */
const readYes = (value: unknown): boolean => value === 1 || value === true || readText(value) === 'true'

export function readFeatureWish(object: JsonObject): FeatureWish {
  // A blank name becomes that of a deleted user, which in turn empties `userId` below, even if the
  // service sent one.
  const userName = readText(object.userName, DELETED_USER_NAME)
  return {
    id: requireId(object.id),
    userId: isDeletedUserName(userName) ? '' : readText(object.userId),
    userName,
    avatarUrl: readText(object.avatarUrl),
    frameId: readText(object.avatarFrameKey),
    frameUrl: readText(object.avatarFrameUrl),
    userTitle: readTitleFromRecord({
      title_code: object.titleCode,
      title_name: object.titleName,
      title_image_key: object.titleImageKey,
      title_rank: object.titleRank,
      title_valid_until: object.titleValidUntil,
    }),
    category: readText(object.category, '其他'),
    title: textOf(object.title),
    content: textOf(object.content),
    status: readText(object.status, 'OPEN'),
    officialReply: readText(object.officialReply),
    officialReplyTime: readTime(object.officialReplyTime),
    createTime: readTime(object.createTime),
    supportCount: readInt(object.supportCount),
    isSupported: readYes(object.supported),
    isOwn: readYes(object.mine),
  }
}

export type WishSupport = Pick<FeatureWish, 'isSupported' | 'supportCount'>

/**
 * Reads the same two fields in the same way as `readFeatureWish`, so that the board can copy them
 * into a wish it already has.
 */
export const readWishSupport = (object: JsonObject): WishSupport => ({
  isSupported: readYes(object.supported),
  supportCount: readInt(object.supportCount),
})
/**
 * A missing value means no more pages, so paging ends.
 */
export const readHasMore = readYes

/**
 * A missing time reads as 刚刚. Up to 7 days the age is shown, then the date: on March 14, a wish of
 * exactly 7 days before shows 3月7日. `now` can be passed in to get a fixed result.
 */
export const formatWishTime = (time: Date | undefined, now = new Date()): string =>
  time ? formatAge(time, { days: 7, date: formatMonthDay }, now) : '刚刚'

export interface WishDraft {
  readonly category: WishCategory
  readonly title: string
  readonly content: string
}

/** Returns what is missing before the wish can be published, or undefined. */
export function findWishFault({ title, content }: WishDraft): string | undefined {
  // Spreading counts code points, not UTF-16 units: 🌙 counts as 1, while `length` would give 2.
  // Spaces around the text don't count.
  const count = (text: string) => [...text.trim()].length
  // The title is checked first, so if both texts are too short, only the title is mentioned.
  if (count(title) < 2) return '标题至少写2个字'
  return count(content) < 10 ? '再多说一点，至少需要10个字' : undefined
}
