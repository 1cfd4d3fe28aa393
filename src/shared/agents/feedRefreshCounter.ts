import { stateHolder } from '@/core/holders'
import { session } from '@/core/session'

/**
 * Rises when lists of agents that outlive their page are out of date: with every sign-in, since they were chosen for
 * somebody else.
 */
export const feedRefreshCounter = stateHolder(0)

session.onUserChange((userId) => {
  if (userId) feedRefreshCounter.set((count) => count + 1)
})
