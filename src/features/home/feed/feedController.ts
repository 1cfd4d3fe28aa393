import { RequestFailure } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { readObjectList } from '@/core/json'
import { haptic } from '@/platform/phone'
import {
  type AgentCard,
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
import { followAuthor, unfollowAuthor } from '@/shared/people/api'
import { newlyBlocked } from '@/shared/people/blocked'
import { screenProtection } from '@/shared/screenProtection/screenProtection'

export type FeedStatus = 'idle' | 'loading' | 'loadingMore' | 'success' | 'failure'

export interface FeedState {
  /** Which list this is: a number that rises each time the cards are replaced. */
  readonly listId: number
  readonly cards: readonly AgentCard[]
  readonly status: FeedStatus
  readonly errorText: string | undefined
  readonly nextPage: number
  readonly hasMore: boolean
  /** The card on the screen; one past the last while the page after the cards is shown. */
  readonly currentIndex: number
  readonly followingIds: ReadonlySet<string>
}

export interface FeedController {
  readonly state: Watchable<FeedState>
  /** "换一批": a new batch from the top, unless something is loading already. */
  reloadFeed(): Promise<void>
  /** The user has swiped to this place. */
  onPageChanged(index: number): void
  /** Fails when the service doesn't take it; then nothing changes. */
  toggleVote(agentId: string): Promise<void>
  toggleFollowAuthor(agentId: string, authorId?: string): Promise<void>
  /** Answers whether the card stays away. */
  markNotInteresting(agentId: string): Promise<boolean>
  close(): void
}

const FIRST_STATE: FeedState = {
  listId: 0,
  cards: [],
  status: 'idle',
  errorText: undefined,
  nextPage: 1,
  hasMore: true,
  currentIndex: 0,
  followingIds: new Set(),
}

/** Pages that bring nothing new are skipped; after so many the feed has ended. */
const MOST_PAGES_PER_LOAD = 3
const LOAD_MORE_BEFORE_END = 3
const LOAD_MORE_PAUSE = 600
const VOTE_PAUSE = 500
/** By then the swipe that brought a card has come to rest: signing and sending a request would hold it up. */
const REPORT_AFTER = 400

const withId = (ids: ReadonlySet<string>, id: string, isIn: boolean): ReadonlySet<string> => {
  const changed = new Set(ids)
  if (isIn) changed.add(id)
  else changed.delete(id)
  return changed
}

/** The home page's cards. Begins to load when it is made. */
export function createFeedController(now = Date.now): FeedController {
  const state = stateHolder(FIRST_STATE)
  let isClosed = false
  let isLoading = false
  let batch = 0
  let lastLoadMore = Number.NEGATIVE_INFINITY
  const lastVotes = new Map<string, number>()
  const votesUnderWay = new Set<string>()
  const followsUnderWay = new Set<string>()
  const seenIds = new Set<string>()
  const unwantedIds = new Set<string>()

  async function fetchNewCards(firstPage: number, isNew: (card: AgentCard) => boolean) {
    for (let page = firstPage; ; page++) {
      const { items, hasMore = items.length >= RECOMMENDATIONS_PER_PAGE } = await fetchRandomAgents({ page, batch })
      const fresh = readObjectList(items, parseAgentCard).filter(isNew)
      const isLast = page - firstPage + 1 >= MOST_PAGES_PER_LOAD
      if (fresh.length > 0 || !hasMore || isLast || isClosed)
        return { fresh, hasMore: hasMore && fresh.length > 0, nextPage: page + 1 }
    }
  }

  async function loadFeed(isRefresh: boolean) {
    if (isLoading || isClosed || (!isRefresh && !state.get().hasMore)) return
    isLoading = true
    state.patch({
      status: isRefresh ? 'loading' : 'loadingMore',
      errorText: undefined,
      ...(isRefresh && { nextPage: 1, hasMore: true }),
    })
    const cardsBefore = () => (isRefresh ? [] : state.get().cards)
    const isNew = ({ agentId }: AgentCard) =>
      !unwantedIds.has(agentId) && !cardsBefore().some((card) => card.agentId === agentId)
    try {
      const { fresh, hasMore, nextPage } = await fetchNewCards(state.get().nextPage, isNew)
      if (isClosed) return
      void screenProtection.prefetch(fresh.map(({ agentId }) => agentId))
      const { listId, currentIndex, followingIds } = state.get()
      const cards = [...cardsBefore(), ...fresh]
      const followed = fresh.filter((card) => card.followingAuthor).map(({ agentId }) => agentId)
      state.patch({
        listId: isRefresh ? listId + 1 : listId,
        cards,
        status: 'success',
        hasMore,
        nextPage,
        currentIndex: isRefresh ? 0 : Math.min(currentIndex, Math.max(0, cards.length - 1)),
        followingIds: new Set([...followingIds, ...followed]),
      })
      reportSeen()
    } catch (error) {
      if (isClosed) return
      const failure = error instanceof Error ? error.cause : undefined
      const isCancelled = failure instanceof RequestFailure && failure.kind === 'cancelled'
      state.patch(isCancelled ? { status: 'idle' } : { status: 'failure', errorText: String(error) })
    } finally {
      isLoading = false
    }
  }

  /** Tells the service once for each agent that the user has come to. */
  function reportSeen() {
    const { cards, currentIndex } = state.get()
    const id = cards[currentIndex]?.agentId
    if (id === undefined || seenIds.has(id)) return
    seenIds.add(id)
    setTimeout(() => {
      if (!isClosed) void sendRecommendationEvent('IMPRESSION', id)
    }, REPORT_AFTER)
  }

  function loadMoreNearEnd() {
    const { cards, currentIndex, hasMore, status } = state.get()
    // a failed page waits for a tap
    if (isLoading || !hasMore || status === 'failure' || currentIndex < cards.length - LOAD_MORE_BEFORE_END) return
    if (now() - lastLoadMore < LOAD_MORE_PAUSE) return
    lastLoadMore = now()
    void loadFeed(false)
  }

  const changeCards = (change: (card: AgentCard) => AgentCard) => state.patch({ cards: state.get().cards.map(change) })

  // hearts and comments are given on the agents' own pages as well
  let likes = agentLikes.state.get()
  const stopLikes = agentLikes.state.watch((now) => {
    const before = likes
    likes = now
    for (const [agentId, { on }] of now)
      if (before.get(agentId)?.on === !on) changeCards((card) => adjustLikeCount(card, agentId, on))
  })
  const stopComments = countedComment.watch((counted) => {
    if (counted?.target.type === 'model') changeCards((card) => adjustCommentCount(card, counted.target.id, counted.by))
  })
  const stopBlocks = newlyBlocked.watch((blocked) => {
    const { cards, currentIndex } = state.get()
    const isWanted = ({ authorId }: AgentCard) => authorId !== blocked?.userId
    const left = cards.filter(isWanted)
    const place = cards.slice(0, currentIndex).filter(isWanted).length
    state.patch({ cards: left, currentIndex: Math.max(0, Math.min(place, left.length - 1)) })
    loadMoreNearEnd()
  })

  void loadFeed(true)

  return {
    state,

    async reloadFeed() {
      if (isLoading) return
      batch++
      await loadFeed(true)
    },

    onPageChanged(index) {
      haptic('selection')
      state.patch({ currentIndex: index })
      reportSeen()
      loadMoreNearEnd()
    },

    async toggleVote(agentId) {
      if (votesUnderWay.has(agentId) || now() - (lastVotes.get(agentId) ?? Number.NEGATIVE_INFINITY) < VOTE_PAUSE)
        return
      lastVotes.set(agentId, now())
      votesUnderWay.add(agentId)
      haptic('light')
      try {
        // as the card's heart shows it
        const voted = !agentLikes.state.get().get(agentId)?.on
        // Liked long ago: the heart knows it now. The request would take the like away, it turns around whatever there is.
        if (voted && (await isAgentLiked(agentId))) return
        await agentLikes.change(agentId, voted)
      } finally {
        votesUnderWay.delete(agentId)
      }
    },

    async toggleFollowAuthor(agentId, authorId = agentId) {
      if (followsUnderWay.has(agentId)) return
      followsUnderWay.add(agentId)
      haptic('light')
      const follows = !state.get().followingIds.has(agentId)
      const show = (isFollowing: boolean) =>
        state.set((now) => ({ ...now, followingIds: withId(now.followingIds, agentId, isFollowing) }))
      show(follows)
      try {
        await (follows ? followAuthor : unfollowAuthor)(authorId)
      } catch (error) {
        show(!follows)
        console.debug('关注操作失败:', error)
      } finally {
        followsUnderWay.delete(agentId)
      }
    },

    async markNotInteresting(agentId) {
      const { cards, currentIndex, listId } = state.get()
      const place = cards.findIndex((card) => card.agentId === agentId)
      const card = cards[place]
      if (!card) return true
      unwantedIds.add(agentId)
      const left = cards.toSpliced(place, 1)
      state.patch({ cards: left, currentIndex: Math.max(0, Math.min(currentIndex, left.length - 1)) })
      reportSeen()
      loadMoreNearEnd()

      if (await sendRecommendationEvent('UNLIKE', agentId)) return true
      unwantedIds.delete(agentId)
      const { cards: shown, currentIndex: shownIndex, listId: shownList } = state.get()
      if (isClosed || shownList !== listId || shown.some((other) => other.agentId === agentId)) return false
      // whoever has swiped on keeps the card before their eyes
      const isBehind = shownIndex > place
      state.patch({ cards: shown.toSpliced(place, 0, card), currentIndex: shownIndex + (isBehind ? 1 : 0) })
      return false
    },

    close() {
      isClosed = true
      stopLikes()
      stopComments()
      stopBlocks()
    },
  }
}
