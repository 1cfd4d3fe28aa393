import { type JsonObject, textOf } from '@/core/json'
import { isDeletedUserName } from '@/shared/people/deletedUser'
import { displayNameOf } from '@/shared/people/displayName'
import { readTitleFromRecord, type UserTitle } from '@/shared/titles/userTitle'

/** A row of those whom the user follows, or who follow the user. */
export interface ListedPerson {
  readonly userId: string
  readonly userName: string
  readonly avatarUrl: string
  readonly avatarFrameKey: string
  readonly avatarFrameUrl: string
  readonly title: UserTitle | undefined
  /** The account is gone: nothing of it but its place in the list. */
  readonly deleted: boolean
  /** Whether the user follows this person, as the service knew it. */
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

/** Three generations of the service say in three ways that a fan is followed back. */
export const readFan = (item: JsonObject): ListedPerson =>
  readPerson(item, [item.is_following, item.isFollowing, item.has_follow].includes(true), false)

export const readFollowNotice = (item: JsonObject): ListedPerson =>
  readPerson(item, item.has_concern === true, item.user_deleted === true)
