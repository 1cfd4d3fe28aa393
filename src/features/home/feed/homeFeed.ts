import { stateHolder, useHolder } from '@/core/holders'
import { type Page, usePageMemory } from '@/core/router'
import { session } from '@/core/session'
import { createFeedController, type FeedController } from './feedController'

/** Rises with each sign-in: the next user gets cards of their own. */
const signIns = stateHolder(0)
session.onUserChange((userId) => {
  if (userId) signIns.set((count) => count + 1)
})

/**
 * The feed of a home page. It outlives the tab that shows it, so that whoever comes back from another tab finds the
 * same card; when another person has signed in it begins anew.
 */
export function useHomeFeed(): FeedController {
  const round = useHolder(signIns)
  return usePageMemory(keepFeed)(round)
}

function keepFeed(page: Page) {
  let newest: { round: number; feed: FeedController } | undefined
  page.onClose(() => newest?.feed.close())
  return (round: number) => {
    if (newest?.round === round) return newest.feed
    newest?.feed.close()
    newest = { round, feed: createFeedController() }
    return newest.feed
  }
}
