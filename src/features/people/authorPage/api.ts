/*
 * Holds the author page's calls to the service and turns the answers into the page's own types.
 * Reading calls pass through a parser or strict comparisons, so callers don't see raw fields. Each
 * call carries a text for its failure, and the subscription and update requests are also sent
 * through `setSurely`.
 */
import { apiGet, apiPost, askObject, raisingCall } from '@/core/api'
import { asJsonObject, readOptionalInt } from '@/core/json'
import { animatedFrames } from '@/shared/avatars/animatedFrames'
import { setSurely } from '@/shared/outbox'
import { followChanges } from '@/shared/people/follow'
import { readAuthorAgentPage } from './authorAgents'
import { type AuthorProfile, readAuthorProfile } from './authorProfile'

/**
 * Loads the profile and, on the way, shares two things with the rest of the app: the avatar
 * frame's animation and whether the viewer follows this author.
 */
export function fetchAuthorProfile(authorId: string): Promise<AuthorProfile> {
  const load = async () => {
    const call = apiGet('/user/getAuthorInfo', { query: { author_id: authorId } })
    const profile = readAuthorProfile(await askObject('作者信息加载失败', call))
    // if this fails, only the frame's animation is missing
    animatedFrames.learn(profile.frameKey, profile.frameUrl, profile.frameAnimatedUrl).catch(console.debug)
    return profile
  }
  // Reports the loaded flag as a pair of author and value. Loading inside `renewedBy` lets the
  // follow store weigh the answer against taps made meanwhile, so a late profile doesn't undo a
  // newer tap.
  return followChanges.renewedBy(load, ({ following }) => [[authorId, following]])
}

/** The service counts these pages from 1. */
export const fetchAuthorAgents = async (authorId: string, page: number) =>
  readAuthorAgentPage(
    await raisingCall(
      '请稍后重试',
      apiGet('/model/getAuthorModel', { query: { author_id: authorId, page: page + 1 } }),
    ),
  )

/**
 * The answer's content isn't used: returning without an error means success.
 */
export async function blockUser(userId: string): Promise<void> {
  await raisingCall('拉黑失败', apiPost('/user/block', { query: { user_id: userId } }))
}

const SUBSCRIPTION_FAILED = '订阅操作失败'

/** Returns whether the user gets notices about the author's new agents. */
export async function fetchSubscribed(authorId: string): Promise<boolean> {
  const call = apiGet('/author/subscription/state', { query: { author_id: authorId } })
  // Strict comparison: a missing field, 1 or "true" counts as not subscribed.
  return (await askObject(SUBSCRIPTION_FAILED, call)).subscribed === true
}

/**
 * `wanted` is the state to reach, not a switch, so sending the same request twice asks for the
 * same result.
 */
export async function setSubscribed(authorId: string, wanted: boolean): Promise<void> {
  const path = wanted ? '/author/subscription/subscribe' : '/author/subscription/unsubscribe'
  const fallback = wanted ? '订阅失败，请稍后重试' : '取消订阅失败，请稍后重试'
  // The request is built inside the function, so each run of it sends a new one.
  await setSurely(() => askObject(fallback, apiPost(path, { query: { author_id: authorId } })))
}

export interface UpdateRequestState {
  readonly isSelf: boolean
  readonly requestedToday: boolean
  readonly todayCount: number
}

/**
 * Missing flags become false and a missing count becomes 0, so an incomplete answer still gives a
 * usable state.
 */
export async function fetchUpdateRequestState(authorId: string): Promise<UpdateRequestState> {
  const call = apiGet('/post/author/updateRequestState', { query: { author_id: authorId } })
  const data = await askObject('读取失败', call)
  return {
    isSelf: data.is_self === true,
    requestedToday: data.has_requested_today === true,
    todayCount: readOptionalInt(data.today_count) ?? 0,
  }
}

/** Returns false if the user had already asked this author today. */
export async function requestAuthorUpdate(authorId: string): Promise<boolean> {
  const body = { author_id: authorId }
  const send = () => raisingCall('求更新失败', apiPost('/post/author/requestUpdate', { body }))
  // An answer that isn't an object also gives false, which the caller reports as already asked.
  return asJsonObject(await setSurely(send))?.requested === true
}
