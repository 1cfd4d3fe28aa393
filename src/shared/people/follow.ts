import { flagChanges, useFlag } from '@/core/flagChanges'
import { perUser } from '@/core/perUser'
import { followAuthor, unfollowAuthor } from './api'

/** Whom the user has followed or unfollowed since the shown records were loaded. */
export const followChanges = perUser(() => flagChanges((userId, on) => (on ? followAuthor : unfollowAuthor)(userId)))

/** Whether the user follows this person. `recorded` is the state in the shown record, which may be outdated. */
export function useFollowing(userId: string, recorded: boolean): { following: boolean; busy: boolean } {
  const { on, busy } = useFlag(followChanges, userId, recorded)
  return { following: on, busy }
}
