/*
 * Turns an entry of the service's block list into a `BlockedUser` and words the date of the block
 * for display.
 */
import { type JsonObject, readBool, readText, readTime } from '@/core/json'
import { formatFullDate } from '@/ui/text/times'

export interface BlockedUser {
  readonly userId: string
  readonly userName: string
  readonly avatarUrl: string
  readonly avatarFrameKey: string
  readonly avatarFrameUrl: string
  readonly accountDeleted: boolean
  /**
   * Undefined if there is no usable time; `blockedAtText` then returns "未知时间".
   */
  readonly blockedAt: Date | undefined
}

/**
 * A missing name gets a placeholder, so the list has something to show for that person.
 */
export const readBlockedUser = (item: JsonObject): BlockedUser => ({
  userId: readText(item.user_id),
  userName: readText(item.user_name, '未命名用户'),
  avatarUrl: readText(item.avatar_url),
  avatarFrameKey: readText(item.avatar_frame_key),
  avatarFrameUrl: readText(item.avatar_frame_url),
  accountDeleted: readBool(item.account_deleted, 'trimmed'),
  blockedAt: readTime(item.blocked_at),
})

/** The date in the user's time zone. */
export const blockedAtText = ({ blockedAt }: BlockedUser): string =>
  blockedAt ? formatFullDate(blockedAt) : '未知时间'
