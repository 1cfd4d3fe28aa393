import { flagChanges, useFlag } from '@/core/flagChanges'
import { perUser } from '@/core/perUser'
import { followAuthor, unfollowAuthor } from './api'

/** Whom the user follows, beyond what the shown records say. */
export const followChanges = perUser(() => flagChanges((userId, on) => (on ? followAuthor : unfollowAuthor)(userId)))

/** Whether the user follows this person, going by a record and by what was tapped since. */
export function useFollowing(userId: string, recorded: boolean): { following: boolean; busy: boolean } {
  const { on, busy } = useFlag(followChanges, userId, recorded)
  return { following: on, busy }
}
