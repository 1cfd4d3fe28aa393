import { stateHolder, useHolder } from '@/core/holders'
import { type Page, usePageMemory } from '@/core/router'
import { session } from '@/core/session'
import { createFeedController, type FeedController } from './feedController'

/** Increases with each sign-in, so that the next user gets new cards. */
const signIns = stateHolder(0)
session.onUserChange((userId) => {
  if (userId) signIns.set((count) => count + 1)
})

/**
 * Returns the feed of the home page. It is kept while another tab is shown, so that the user finds the same card again.
 * After another user has signed in, it is replaced.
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
