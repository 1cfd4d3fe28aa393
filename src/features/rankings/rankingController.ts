/*
 * Loads a ranking page by page and publishes it as one watchable state. The first load, refreshes
 * and further pages all run through `loadPage`, which writes the outcome and clears the three
 * loading flags. These flags also lock: a further page waits for nothing and is simply skipped
 * while one is set, whereas a refresh may overtake a further page.
 */
import { stateHolder, type Watchable } from '@/core/holders'
import { fetchRankingPage, MOST_PLACES, type RankingEntry, type RankingListKey } from './ranking'

export interface RankingListState {
  readonly entries: readonly RankingEntry[]
  /** The page loaded last. */
  readonly page: number
  readonly hasMore: boolean
  readonly loading: boolean
  readonly refreshing: boolean
  readonly loadingMore: boolean
  /** The last failure, for `cleanErrorText`. */
  readonly errorText: string | undefined
}

const FIRST_STATE: RankingListState = {
  entries: [],
  page: 0,
  hasMore: true,
  loading: true,
  refreshing: false,
  loadingMore: false,
  errorText: undefined,
}

/** Scrolling near the end asks again and again, also after a failure. */
const SCROLL_PAUSE = 800

export interface RankingController extends Watchable<RankingListState> {
  refreshRanking(): Promise<void>
  loadMoreRanking(): Promise<void>
  /** Called on every scroll near the end. */
  loadMoreOnScroll(): void
}

/** One list, for one board and period. Begins to load when it is made. */
export function createRankingController(key: RankingListKey, now = Date.now): RankingController {
  const state = stateHolder(FIRST_STATE)
  /** Rises with each refresh: answers to what was asked before it are dropped. */
  let generation = 0
  let lastScrollLoad = Number.NEGATIVE_INFINITY

  async function loadPage(page: number) {
    const mine = generation
    const done = { loading: false, refreshing: false, loadingMore: false }
    try {
      const answer = await fetchRankingPage(key, page)
      // If a refresh raises `generation` from 0 to 1 while page 2 is loading, that answer still
      // carries 0 and is dropped. The flags now belong to the refresh and stay untouched.
      if (mine !== generation) return
      const before = page === 1 ? [] : state.get().entries
      // Ranks follow the position: after 10 entries, the next page begins with 11.
      const further = answer.entries.map((entry, index) => ({ ...entry, rank: before.length + index + 1 }))
      const entries = [...before, ...further].slice(0, MOST_PLACES)
      state.set({
        ...done,
        entries,
        page,
        hasMore: answer.hasMore && entries.length < MOST_PLACES,
        errorText: undefined,
      })
    } catch (error) {
      // `entries` and `page` stay as they were, so the next attempt asks for the same page.
      if (mine === generation) state.patch({ ...done, errorText: String(error) })
    }
  }

  async function loadMoreRanking() {
    const { loading, refreshing, loadingMore, hasMore, entries, page } = state.get()
    if (loading || refreshing || loadingMore || !hasMore || entries.length >= MOST_PLACES) return
    state.patch({ loadingMore: true, errorText: undefined })
    await loadPage(page + 1)
  }

  void loadPage(1)

  return {
    get: state.get,
    watch: state.watch,
    async refreshRanking() {
      const { loading, refreshing } = state.get()
      if (loading || refreshing) return
      generation++
      // `loadingMore` is cleared here because the overtaken page will no longer do it.
      state.patch({ refreshing: true, loadingMore: false, errorText: undefined })
      await loadPage(1)
    },
    loadMoreRanking,
    loadMoreOnScroll() {
      const { loading, refreshing, loadingMore, hasMore } = state.get()
      // Skipped calls don't restart the pause: after a load at 1000 ms, a call at 1500 is ignored
      // and one at 1800 loads.
      if (loading || refreshing || loadingMore || !hasMore || now() - lastScrollLoad < SCROLL_PAUSE) return
      lastScrollLoad = now()
      void loadMoreRanking()
    },
  }
}
