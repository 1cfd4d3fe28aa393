import { stateHolder, type Watchable } from '@/core/holders'
import { readObjectList } from '@/core/json'
import { type PagedState, pagedHolder } from '@/core/pagedHolder'
import { haptic } from '@/platform/phone'
import {
  adjustCommentCount,
  adjustLikeCount,
  agentLikes,
  fetchRandomAgents,
  isAgentLiked,
  parseAgentCard,
  RECOMMENDATIONS_PER_PAGE,
  sendRecommendationEvent,
} from '@/shared/agents'
import { countedComment } from '@/shared/comments/commentCounts'
import { newlyBlocked } from '@/shared/people/blocked'
import { screenProtection } from '@/shared/screenProtection/screenProtection'
import { type FeedCard, findPlace, markPlace } from './feedPlace'

export interface FeedState extends PagedState<FeedCard> {
  /** The card on the screen; one past the last while the page after the cards is shown. */
  readonly currentIndex: number
}

export interface FeedController {
  readonly state: Watchable<FeedState>
  /** "换一批": a new batch from the top, unless one is on its way. */
  reloadFeed(): Promise<void>
  /** The user has swiped to this place. */
  onPageChanged(index: number): void
  /** Answers whether the card stays away. */
  markNotInteresting(agentId: string): Promise<boolean>
  close(): void
}

const LOAD_MORE_BEFORE_END = 3
/** By then the swipe that brought a card has come to rest: signing and sending a request would hold it up. */
const REPORT_AFTER = 400

/** The home page's cards. Begins to load when it is made. */
export function createFeedController(): FeedController {
  let isClosed = false
  let batch = 0
  const unwantedIds = new Set<string>()
  const seenIds = new Set<string>()

  const list = pagedHolder<FeedCard, number>({
    keyOf: ({ agentId }) => agentId,
    query: () => batch,
    async load(page, ofBatch) {
      const answer = await fetchRandomAgents({ page: page + 1, batch: ofBatch })
      const cards = readObjectList(answer.items, parseAgentCard).filter(({ agentId }) => !unwantedIds.has(agentId))
      void screenProtection.prefetch(cards.map(({ agentId }) => agentId))
      return {
        items: cards.map((card) => ({ ...card, batch: ofBatch })),
        hasMore: answer.hasMore ?? answer.items.length >= RECOMMENDATIONS_PER_PAGE,
      }
    },
  })

  let place = markPlace([], 0)
  const state = stateHolder<FeedState>({ ...list.state.get(), currentIndex: 0 })
  function show() {
    const cards = list.state.get()
    const currentIndex = findPlace(cards, place)
    state.set({ ...cards, currentIndex })
    const seen = cards.items[currentIndex]
    if (seen && !seenIds.has(seen.agentId)) meet(seen.agentId)
  }

  /** The user has come to an agent for the first time: the service hears of it, and says how its heart stands. */
  function meet(agentId: string) {
    seenIds.add(agentId)
    setTimeout(() => {
      if (isClosed) return
      void sendRecommendationEvent('IMPRESSION', agentId)
      isAgentLiked(agentId).catch(console.debug)
    }, REPORT_AFTER)
  }

  function loadMoreNearEnd() {
    const { items, currentIndex } = state.get()
    if (currentIndex >= items.length - LOAD_MORE_BEFORE_END) void list.loadMore()
  }

  /** Whoever looks at one of them sees the next one that stays. */
  function removeCards(isGone: (card: FeedCard) => boolean, send?: () => Promise<unknown>): Promise<void> {
    const { items, currentIndex } = state.get()
    const index = items.slice(0, currentIndex).filter((card) => !isGone(card)).length
    place = { ...markPlace(items, currentIndex), index }
    const removal = list.edit((cards) => cards.filter((card) => !isGone(card)), send)
    loadMoreNearEnd()
    return removal
  }

  let likes = agentLikes.state.get()
  // hearts and comments are given on the agents' own pages as well
  const stops = [
    list.state.watch(show),
    agentLikes.state.watch((now) => {
      const before = likes
      likes = now
      for (const [agentId, { on }] of now)
        if (before.get(agentId)?.on === !on)
          void list.edit((cards) => cards.map((card) => adjustLikeCount(card, agentId, on)))
    }),
    countedComment.watch((counted) => {
      if (counted?.target.type !== 'model') return
      const { target, by } = counted
      void list.edit((cards) => cards.map((card) => adjustCommentCount(card, target.id, by)))
    }),
    newlyBlocked.watch((blocked) => {
      if (blocked) void removeCards(({ authorId }) => authorId === blocked.userId)
    }),
  ]

  void list.refresh()

  return {
    state,

    async reloadFeed() {
      if (list.state.get().loading) return
      batch++
      await list.refresh()
    },

    onPageChanged(index) {
      haptic('selection')
      place = markPlace(list.state.get().items, index)
      show()
      loadMoreNearEnd()
    },

    async markNotInteresting(agentId) {
      if (unwantedIds.has(agentId)) return true
      unwantedIds.add(agentId)
      try {
        await removeCards(
          (card) => card.agentId === agentId,
          async () => {
            if (!(await sendRecommendationEvent('UNLIKE', agentId))) throw new Error('refused')
          },
        )
        return true
      } catch {
        unwantedIds.delete(agentId)
        return false
      }
    },

    close() {
      isClosed = true
      for (const stop of stops) stop()
    },
  }
}
