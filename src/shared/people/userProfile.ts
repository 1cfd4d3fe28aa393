/*
 * Turns the service's user record into a typed profile and holds it for the current user. A
 * refresh of `userProfile` runs `fetchUserProfile`, which loads the record, parses it and passes
 * the avatar frame on to `animatedFrames`. The parsing is separate from the loading, so it also
 * works on a plain object.
 */
import { pickMessageTextOr, pickTextOr } from '@/core/fields'
import { asyncHolder } from '@/core/holders'
import { isAbsent, type JsonObject, readInt, textOf } from '@/core/json'
import { perUser } from '@/core/perUser'
import { animatedFrames } from '@/shared/avatars/animatedFrames'
import { readUserTitle, type UserTitle } from '@/shared/titles/userTitle'
import { fetchUserInfo } from './api'

export interface UserProfile {
  readonly userId: string
  /** The short number that other users see and search for. */
  readonly displayId: string
  readonly userName: string
  readonly avatarUrl: string
  readonly introduction: string
  readonly connectionCount: number
  readonly agentCount: number
  readonly fanCount: number
  readonly followCount: number
  readonly backgroundUrl: string
  readonly backgroundVideoUrl: string
  readonly frameKey: string
  readonly frameUrl: string
  readonly frameAnimatedUrl: string
  readonly title: UserTitle | undefined
}

/**
 * The name and the avatar are taken from the first key in their list with a usable value:
 * `user_name: ' '` with `nickname: '晚风'` gives '晚风'. A count that can't be read, such as '很多',
 * becomes 0.
 */
export function parseUserProfile(object: JsonObject): UserProfile {
  // The old key is used if the new one is absent, and null counts as absent: `avatar_frame_key:
  // null` with `avatar_kuang: 'moon'` gives 'moon'.
  const either = (key: string, oldKey: string) => textOf(isAbsent(object[key]) ? object[oldKey] : object[key])
  return {
    userId: textOf(object.user_id),
    displayId: textOf(object.display_id),
    userName: pickMessageTextOr(object, ['user_name', 'userName', 'nickname', 'name'], ''),
    avatarUrl: pickTextOr(object, ['avatar_url', 'avatarUrl', 'avatar', 'head_url', 'headUrl']),
    introduction: textOf(object.user_introduce),
    connectionCount: readInt(object.connection_count),
    agentCount: readInt(object.model_number),
    fanCount: readInt(object.fan_count),
    followCount: readInt(object.concern_count),
    backgroundUrl: textOf(object.background_url),
    backgroundVideoUrl: textOf(object.background_video_url),
    frameKey: either('avatar_frame_key', 'avatar_kuang'),
    frameUrl: either('avatar_frame_url', 'avatar_kuang_url'),
    frameAnimatedUrl: textOf(object.avatar_frame_animated_url),
    title: readUserTitle(object.equipped_title),
  }
}

async function fetchUserProfile(): Promise<UserProfile> {
  const profile = parseUserProfile(await fetchUserInfo())
  // if it can't be stored, other pages only show the still frame
  animatedFrames.learn(profile.frameKey, profile.frameUrl, profile.frameAnimatedUrl).catch(console.debug)
  // Storing the frame isn't awaited, so it neither delays the profile nor makes the load fail.
  return profile
}

/** The user's own profile. Call `refresh()` after each change. */
export const userProfile = perUser(() => asyncHolder<UserProfile>(fetchUserProfile))
