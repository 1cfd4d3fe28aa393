import { apiPost, raisingCall } from '@/core/api'
import { flagChanges, useFlag } from '@/core/flagChanges'
import { perUser } from '@/core/perUser'

const send = (path: string, authorId: string, refusal: string) =>
  raisingCall(refusal, apiPost(path, { query: { author_id: authorId } }))

export const followAuthor = (authorId: string) => send('/notice/ensureFollowUser', authorId, '关注失败，请稍后重试')

export const unfollowAuthor = (authorId: string) => send('/notice/unfollowUser', authorId, '取消关注失败，请稍后重试')

/** Whom the user follows, beyond what the shown records say. */
export const followChanges = perUser(() => flagChanges((userId, on) => (on ? followAuthor : unfollowAuthor)(userId)))

/** Whether the user follows this person, going by a record and by what was tapped since. */
export function useFollowing(userId: string, recorded: boolean): { following: boolean; busy: boolean } {
  const { on, busy } = useFlag(followChanges, userId, recorded)
  return { following: on, busy }
}
