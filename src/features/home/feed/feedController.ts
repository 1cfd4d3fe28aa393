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

const readCards = (items: readonly JsonObject[], batch: number): FeedCard[] =>
  readObjectList(items, (source) => ({ ...parseAgentCard(source), batch, source }))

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
  /** Its heart is known before the user swipes to it. Without a network the last card is better than none. */
  function keepNext() {
    const { items, currentIndex, loading, loadingMore } = state.get()
    const next = items[currentIndex + 1] ?? items[currentIndex]
    if (!loading && !loadingMore) void nextCard.keep(next?.source, next && isAgentLiked(next.agentId))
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
    // the card that is looked at stays, and more come behind it
    onNetworkReturn(() => list.state.get().moreError && void list.retryMore()),
  ]

  /** A card that the last start has kept is there at once. It is as old as that, and renewed when the others have come. */
  async function begin() {
    // known by now at most starts: without a wait the page's first drawing has it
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
      // behind the old cards, which stay after a failure, the next ones are asked for as before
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
