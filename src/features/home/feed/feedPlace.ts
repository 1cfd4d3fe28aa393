import type { JsonObject } from '@/core/json'
import type { PagedState } from '@/core/pagedHolder'
import type { AgentCard } from '@/shared/agents'

export interface FeedCard extends AgentCard {
  /** Increases with each "换一批". */
  readonly batch: number
  /** The card as the service has sent it. */
  readonly source: JsonObject
}

/** The user's position. It refers to a card, because the index changes when cards before it are added or removed. */
export interface FeedPlace {
  readonly batch: number
  readonly agentId: string | undefined
  /** The card's index at that time. The page after the last card, which shows loading and errors, only has an index. */
  readonly index: number
}

type Cards = Pick<PagedState<FeedCard>, 'items' | 'loading' | 'loadingMore' | 'moreError'>

export const markPlace = (items: readonly FeedCard[], index: number): FeedPlace => ({
  batch: items[0]?.batch ?? 0,
  agentId: items[index]?.agentId,
  index,
})

/** Returns the current index of a position. */
export function findPlace({ items, loading, loadingMore, moreError }: Cards, place: FeedPlace): number {
  if (items[0]?.batch !== place.batch) return 0
  const found = items.findIndex(({ agentId }) => agentId === place.agentId)
  if (found >= 0) return found
  // The card is gone, or the position is the page after the last card: show what is at that index now.
  const last = loading || loadingMore || moreError ? items.length : items.length - 1
  return Math.max(0, Math.min(place.index, last))
}
