/*
 * Requests about people: the user's own record, following, unfollowing and unblocking.
 */
import { apiDelete, apiGet, apiPost, askObject, raisingCall } from '@/core/api'
import type { JsonObject } from '@/core/json'
import { removeSurely, setSurely } from '../outbox'

/** For `parseUserProfile`. */
export const fetchUserInfo = (): Promise<JsonObject> =>
  askObject('个人资料加载失败', apiGet('/user/getUserInfo'), '个人资料格式异常')

/**
 * Follow and unfollow differ in path and refusal text. The call is wrapped in a function, so that
 * `setSurely` decides when it is sent.
 */
const send = (path: string, authorId: string, refusal: string) =>
  setSurely(() => raisingCall(refusal, apiPost(path, { query: { author_id: authorId } })))

export const followAuthor = (authorId: string) => send('/notice/ensureFollowUser', authorId, '关注失败，请稍后重试')

export const unfollowAuthor = (authorId: string) => send('/notice/unfollowUser', authorId, '取消关注失败，请稍后重试')

export const unblockUser = removeSurely((userId) =>
  raisingCall('解除拉黑失败', apiDelete('/user/block', { query: { user_id: userId } })),
)
