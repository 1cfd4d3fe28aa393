import { type JsonObject, textOf } from '@/core/json'
import { isDeletedUserName } from '@/shared/people/deletedUser'
import { displayNameOf } from '@/shared/people/displayName'
import { readTitleFromRecord, type UserTitle } from '@/shared/titles/userTitle'

/** A user in the lists of followed users, fans and new followers. */
export interface ListedPerson {
  readonly userId: string
  readonly userName: string
  readonly avatarUrl: string
  readonly avatarFrameKey: string
  readonly avatarFrameUrl: string
  readonly title: UserTitle | undefined
  /** The account was deleted, so there is only a placeholder name. */
  readonly deleted: boolean
  /** From the service's record. `useFollowing` also considers what the user has tapped since. */
  readonly followed: boolean
}

function readPerson(item: JsonObject, followed: boolean, isKnownDeleted: boolean): ListedPerson {
  const deleted = isDeletedUserName(item.user_name, isKnownDeleted)
  const textUnlessDeleted = (key: string) => (deleted ? '' : textOf(item[key]))
  return {
    userId: textOf(item.user_id),
    userName: displayNameOf(item.user_name, deleted),
    avatarUrl: textUnlessDeleted('avatar_url'),
    avatarFrameKey: textUnlessDeleted('avatar_frame_key'),
    avatarFrameUrl: textUnlessDeleted('avatar_frame_url'),
    title: deleted ? undefined : readTitleFromRecord(item),
    deleted,
    followed,
  }
}

export const readFollowedPerson = (item: JsonObject): ListedPerson => readPerson(item, true, false)

/** Versions of the service use different fields to say that the user follows this fan. */
export const readFan = (item: JsonObject): ListedPerson =>
  readPerson(item, [item.is_following, item.isFollowing, item.has_follow].includes(true), false)

export const readFollowNotice = (item: JsonObject): ListedPerson =>
  readPerson(item, item.has_concern === true, item.user_deleted === true)
