/*
 * Turns the service's answer about a user into the `AuthorProfile` that the page's views, menu and
 * actions share. Whether the account is deleted is settled first, because the texts, the name and
 * the title depend on it. Fields that are missing get defaults, so the views needn't check for
 * them.
 */
import { isAbsent, type JsonObject, readBool, readInt, textOf } from '@/core/json'
import { DELETED_USER_NAME, isDeletedUserName } from '@/shared/people/deletedUser'
import { displayNameOf } from '@/shared/people/displayName'
import { readUserTitle, type UserTitle } from '@/shared/titles/userTitle'

/** The public profile of a user. */
export interface AuthorProfile {
  readonly userId: string
  readonly displayId: string
  readonly name: string
  readonly avatarUrl: string
  readonly introduction: string
  readonly connectionCount: number
  readonly agentCount: number
  readonly fanCount: number
  readonly followingCount: number
  readonly backgroundUrl: string
  readonly backgroundVideoUrl: string
  /** From the service's record. `useFollowing` also considers what the user has tapped since. */
  readonly following: boolean
  readonly isSelf: boolean
  /** The account was deleted. Only a placeholder is shown. */
  readonly deleted: boolean
  /**
   * The two block flags are independent: this one hides the whole page from the viewer, the next
   * one just replaces buttons and changes the menu.
   */
  readonly blockedByAuthor: boolean
  readonly blockedByViewer: boolean
  readonly frameKey: string
  readonly frameUrl: string
  readonly frameAnimatedUrl: string
  readonly title: UserTitle | undefined
}

export function readAuthorProfile(object: JsonObject): AuthorProfile {
  // The flag is enough by itself: with `author_deleted` "1" the account counts as deleted even if
  // an old name is still sent.
  const deleted = isDeletedUserName(object.user_name, readBool(object.author_deleted, 'trimmed'))
  // Reads the first of the keys that is present, so newer field names go before older ones. For a
  // deleted account it returns an empty text whatever was sent, which keeps personal data out of
  // the profile; a text read without this helper needs its own check, as the name and introduction
  // have.
  const text = (...keys: string[]) => {
    const key = keys.find((name) => !isAbsent(object[name]))
    return deleted || !key ? '' : textOf(object[key])
  }
  return {
    userId: text('user_id'),
    displayId: text('display_id'),
    name: deleted ? DELETED_USER_NAME : displayNameOf(object.user_name),
    avatarUrl: text('avatar_url'),
    introduction: deleted ? '该账号已注销，相关公开资料不再展示。' : text('user_introduce'),
    connectionCount: readInt(object.connection_count),
    agentCount: readInt(object.model_number),
    fanCount: readInt(object.fan_count),
    followingCount: readInt(object.concern_count),
    backgroundUrl: text('background_url'),
    backgroundVideoUrl: text('background_video_url'),
    following: readBool(object.concern_status, 'trimmed'),
    isSelf: readBool(object.is_self, 'trimmed'),
    deleted,
    blockedByAuthor: readBool(object.blocked_by_author, 'trimmed'),
    blockedByViewer: readBool(object.blocked_by_viewer, 'trimmed'),
    frameKey: text('avatar_frame_key', 'avatar_kuang'),
    frameUrl: text('avatar_frame_url', 'avatar_kuang_url'),
    frameAnimatedUrl: text('avatar_frame_animated_url'),
    title: deleted ? undefined : readUserTitle(object.equipped_title),
  }
}
