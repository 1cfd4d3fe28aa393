import { stateHolder } from '@/core/holders'
import { session } from '@/core/session'

/**
 * Rises with each sign-in. Recommendations that outlive a change of account (the feed, the square and its tags) load
 * anew when it does.
 */
export const feedRefreshCounter = stateHolder(0)

session.onUserChange((userId) => {
  if (userId) feedRefreshCounter.set((count) => count + 1)
})
