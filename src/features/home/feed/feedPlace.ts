import type { JsonObject } from '@/core/json'
import type { PagedState } from '@/core/pagedHolder'
import type { AgentCard } from '@/shared/agents'

export interface FeedCard extends AgentCard {
  /** "换一批" brings the next one. */
  readonly batch: number
  /** What the service gave. */
  readonly source: JsonObject
}

/** Where the user is: at a card rather than at a number, as others come and go before it. */
export interface FeedPlace {
  readonly batch: number
  readonly agentId: string | undefined
  /** Where it stood. Behind the last card is the page that tells of loading and failing. */
  readonly index: number
}

type Cards = Pick<PagedState<FeedCard>, 'items' | 'loading' | 'loadingMore' | 'moreError'>

export const markPlace = (items: readonly FeedCard[], index: number): FeedPlace => ({
  batch: items[0]?.batch ?? 0,
  agentId: items[index]?.agentId,
  index,
})

/** Which card is on the screen now. */
export function findPlace({ items, loading, loadingMore, moreError }: Cards, place: FeedPlace): number {
  if (items[0]?.batch !== place.batch) return 0
  const found = items.findIndex(({ agentId }) => agentId === place.agentId)
  if (found >= 0) return found
  // It has gone, or it was the page behind the last one: what stands there now is shown.
  const last = loading || loadingMore || moreError ? items.length : items.length - 1
  return Math.max(0, Math.min(place.index, last))
}
