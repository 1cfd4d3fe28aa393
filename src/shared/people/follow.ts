import { apiPost, raisingCall } from '@/core/api'

const send = (path: string, authorId: string, refusal: string) =>
  raisingCall(refusal, apiPost(path, { query: { author_id: authorId } }))

export const followAuthor = (authorId: string) => send('/notice/ensureFollowUser', authorId, '关注失败，请稍后重试')

export const unfollowAuthor = (authorId: string) => send('/notice/unfollowUser', authorId, '取消关注失败，请稍后重试')
