import type { Page } from '@/core/router'
import { createFeedController, type FeedController } from './feedController'

interface Feed {
  readonly round: number
  readonly controller: FeedController
}

const feeds = new WeakMap<Page, Feed>()

/**
 * The feed of a home page. It outlives the tab that shows it, so that whoever comes back from another tab finds the
 * same card; a new round (another person signed in) begins anew.
 */
export function feedOf(page: Page, round: number): FeedController {
  const known = feeds.get(page)
  if (known?.round === round) return known.controller
  known?.controller.close()
  const controller = createFeedController()
  feeds.set(page, { round, controller })
  page.onClose(controller.close)
  return controller
}
