import { readTruthy } from '@/core/fields'
import { stateHolder, type Watchable } from '@/core/holders'
import { type JsonObject, readObjectList } from '@/core/json'
import { type PagedState, pagedHolder } from '@/core/pagedHolder'
import { onNetworkReturn } from '@/platform/network'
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
import { nextCard } from '@/shared/recommendations/nextCard'
import { screenProtection } from '@/shared/screenProtection/screenProtection'
import { type FeedCard, findPlace, markPlace } from './feedPlace'
import { renewCard } from './renewCard'

export interface FeedState extends PagedState<FeedCard> {
  /** The card on the screen, or `items.length` if the user has swiped to the page after the last card. */
  readonly currentIndex: number
}

export interface FeedController {
  readonly state: Watchable<FeedState>
  /** "换一批": loads a new batch, unless one is already being loaded. */
  reloadFeed(): Promise<void>
  /** Call this when the user has swiped to another page. */
  onPageChanged(index: number): void
  /** Removes a card and tells the service. Returns false if that failed and the card is back. */
  markNotInteresting(agentId: string): Promise<boolean>
  close(): void
}

const LOAD_MORE_BEFORE_END = 3
/** Requests wait until the cards have stopped moving: signing and sending them would make the swipe stutter. */
const REPORT_AFTER = 400

const readCards = (items: readonly JsonObject[], batch: number): FeedCard[] =>
  readObjectList(items, (source) => ({ ...parseAgentCard(source), batch, source }))

/** The cards of the home page. Starts to load them at once. */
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
      const cards = readCards(answer.items, ofBatch).filter(({ agentId }) => !unwantedIds.has(agentId))
      void screenProtection.prefetch(cards.map(({ agentId }) => agentId))
      return {
        items: cards,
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
    clearTimeout(keeping)
    keeping = setTimeout(keepNext, REPORT_AFTER)
  }

  let keeping: ReturnType<typeof setTimeout> | undefined
  /**
   * Stores the next card for the next start of the app, together with whether the user likes it. If there is no next
   * card, stores the current one, which can then be shown without a network.
   */
  function keepNext() {
    const { items, currentIndex, loading, loadingMore } = state.get()
    const next = items[currentIndex + 1] ?? items[currentIndex]
    if (!loading && !loadingMore) void nextCard.keep(next?.source, next && isAgentLiked(next.agentId))
  }

  /**
   * Called when the user sees an agent for the first time. Reports this to the service, and loads whether the user
   * likes the agent.
   */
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

  /** If the current card is removed, the next remaining one is shown. */
  function removeCards(isGone: (card: FeedCard) => boolean, send?: () => Promise<unknown>): Promise<void> {
    const { items, currentIndex } = state.get()
    const index = items.slice(0, currentIndex).filter((card) => !isGone(card)).length
    place = { ...markPlace(items, currentIndex), index }
    const removal = list.edit((cards) => cards.filter((card) => !isGone(card)), send)
    loadMoreNearEnd()
    return removal
  }

  let likes = agentLikes.state.get()
  // users also like agents and write comments on other pages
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
    // only loads the page that has failed, so that the current card stays
    onNetworkReturn(() => list.state.get().moreError && void list.retryMore()),
  ]

  /**
   * Shows the stored card of the last start at once. It may be outdated, so it is updated after the others have
   * arrived.
   */
  async function begin() {
    // usually known by now: the first rendering then contains the card
    const kept = nextCard.known() ?? (await nextCard.read())
    const [card] = readCards(kept ? [kept] : [], batch)
    if (!card) return list.refresh()
    agentLikes.remember(card.agentId, readTruthy(card.source.vote_status))
    await list.goOnFrom([card])
    await list.edit(await renewCard(card.agentId))
  }
  void begin()

  return {
    state,

    async reloadFeed() {
      if (list.state.get().loading) return
      batch++
      await list.refresh()
      // if that failed, the old cards stay, and the user may be near their end
      loadMoreNearEnd()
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
      clearTimeout(keeping)
      for (const stop of stops) stop()
    },
  }
}
