import { apiPost, raisingCall } from '@/core/api'
import { stateHolder, useHolder, type Watchable } from '@/core/holders'
import { session } from '@/core/session'

const send = (path: string, authorId: string, refusal: string) =>
  raisingCall(refusal, apiPost(path, { query: { author_id: authorId } }))

export const followAuthor = (authorId: string) => send('/notice/ensureFollowUser', authorId, '关注失败，请稍后重试')

export const unfollowAuthor = (authorId: string) => send('/notice/unfollowUser', authorId, '取消关注失败，请稍后重试')

interface FollowChange {
  readonly following: boolean
  /** The service hasn't answered yet. */
  readonly busy: boolean
  /** When it was settled, as a number that only rises. */
  readonly settledAt: number
}

/**
 * Whom the user has followed and unfollowed since the shown records were asked for. One place for all screens, so that
 * a person reads the same on their page, in every list and beside every post.
 */
function createFollowChanges() {
  const state = stateHolder<ReadonlyMap<string, FollowChange>>(new Map())
  let events = 0

  function put(userId: string, change: FollowChange | undefined) {
    const next = new Map(state.get())
    if (change) next.set(userId, change)
    else next.delete(userId)
    state.set(next)
  }

  return {
    state: state as Watchable<ReadonlyMap<string, FollowChange>>,

    /**
     * Shows the change at once. False when another one of this person is still on its way; throws when the service
     * refuses it, with this person as before.
     */
    async setFollowing(userId: string, following: boolean): Promise<boolean> {
      const before = state.get().get(userId)
      if (before?.busy) return false
      const user = session.generation()
      put(userId, { following, busy: true, settledAt: 0 })
      try {
        await (following ? followAuthor : unfollowAuthor)(userId)
        if (user === session.generation()) put(userId, { following, busy: false, settledAt: ++events })
      } catch (error) {
        if (user === session.generation()) put(userId, before)
        throw error
      }
      return true
    },

    /** For what ends a following by itself, such as a block. */
    markUnfollowed: (userId: string) => put(userId, { following: false, busy: false, settledAt: ++events }),

    /**
     * Around a request for records that say whom the user follows: they are newer than what was settled before it, and
     * older than what was tapped since.
     */
    async renewedBy<T>(load: () => Promise<T>, idsOf: (answer: T) => readonly string[]): Promise<T> {
      const askedAt = ++events
      const answer = await load()
      const isOld = (id: string) => {
        const change = state.get().get(id)
        return change !== undefined && !change.busy && change.settledAt < askedAt
      }
      for (const id of idsOf(answer)) if (isOld(id)) put(id, undefined)
      return answer
    },

    reset: state.reset,
  }
}

export const followChanges = createFollowChanges()
session.onUserChange(followChanges.reset)

/** Whether the user follows this person, going by a record and by what was tapped since. */
export function useFollowing(userId: string, recorded: boolean): { following: boolean; busy: boolean } {
  const change = useHolder(followChanges.state, (changes) => changes.get(userId))
  return { following: change?.following ?? recorded, busy: change?.busy ?? false }
}
