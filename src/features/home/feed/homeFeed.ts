import { useHolder } from '@/core/holders'
import { type Page, usePageMemory } from '@/core/router'
import { feedRefreshCounter } from '@/shared/agents'
import { createFeedController, type FeedController } from './feedController'

/**
 * The feed of a home page. It outlives the tab that shows it, so that whoever comes back from another tab finds the
 * same card; when another person has signed in it begins anew.
 */
export function useHomeFeed(): FeedController {
  const round = useHolder(feedRefreshCounter)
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
