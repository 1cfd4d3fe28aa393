import { ApiException } from '@/core/api'
import { asyncHolder } from '@/core/holders'
import { asJsonObject, isAbsent, type JsonObject, textOf } from '@/core/json'
import { perUser } from '@/core/perUser'
import { animatedFrames } from '@/shared/avatars/animatedFrames'
import { readUserTitle, type UserTitle } from '@/shared/titles/userTitle'
import { fetchUserInfo } from './api'

/** The signed-in user as their own pages show them. */
export interface UserProfile {
  readonly userId: string
  /** The short number that people see and search for. */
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

const unreadable = (key: string) => new ApiException(`个人资料格式异常 (${key})`)

export function parseUserProfile(data: unknown): UserProfile {
  const object: JsonObject | undefined = asJsonObject(data)
  if (!object) throw unreadable('data')
  const text = (key: string): string => {
    const value = object[key] ?? ''
    if (typeof value !== 'string') throw unreadable(key)
    return value
  }
  const count = (key: string): number => {
    const value = object[key] ?? 0
    if (!Number.isInteger(value)) throw unreadable(key)
    return value as number
  }
  const either = (key: string, oldKey: string) => textOf(isAbsent(object[key]) ? object[oldKey] : object[key])
  return {
    userId: text('user_id'),
    displayId: textOf(object.display_id),
    userName: text('user_name'),
    avatarUrl: text('avatar_url'),
    introduction: text('user_introduce'),
    connectionCount: count('connection_count'),
    agentCount: count('model_number'),
    fanCount: count('fan_count'),
    followCount: count('concern_count'),
    backgroundUrl: text('background_url'),
    backgroundVideoUrl: textOf(object.background_video_url),
    frameKey: either('avatar_frame_key', 'avatar_kuang'),
    frameUrl: either('avatar_frame_url', 'avatar_kuang_url'),
    frameAnimatedUrl: textOf(object.avatar_frame_animated_url),
    title: readUserTitle(object.equipped_title),
  }
}

async function fetchUserProfile(): Promise<UserProfile> {
  const profile = parseUserProfile(await fetchUserInfo())
  // only costs the moving picture when it can't be kept
  animatedFrames.learn(profile.frameKey, profile.frameUrl, profile.frameAnimatedUrl).catch(console.debug)
  return profile
}

/** The user's own profile. `refresh()` after each change to it. */
export const userProfile = perUser(() => asyncHolder<UserProfile>(fetchUserProfile))
