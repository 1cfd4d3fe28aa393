/*
 * Holds the state of a search with two tabs and loads their pages. runSearch empties both tabs and
 * loads the current one; the other is loaded when it is first selected, and further pages are
 * added to the tab they were asked for. Every new search or reset raises a counter, by which
 * answers that come too late are recognised and dropped.
 */
import { stateHolder, type Watchable } from '@/core/holders'
import { type ResultPage, searchAgents, searchPlayers } from './api'
import type { SearchResult } from './records'
import { searchHistory } from './searchHistory'

export type SearchTab = 'chatAgent' | 'player'

export interface SearchTabResults {
  readonly items: readonly SearchResult[]
  /** The first page is on its way. */
  readonly loading: boolean
  readonly loadingMore: boolean
  /**
   * True before the first answer as well; afterwards it is what the last loaded page said.
   */
  readonly hasMore: boolean
  /**
   * Stays 0 until a first page has arrived, which is how an unsearched tab differs from one whose
   * search found nothing.
   */
  readonly nextPage: number
  /** Why the first page failed. */
  readonly errorText: string | undefined
  /** Why the last further page failed: nothing more loads by itself until the user tries again. */
  readonly loadMoreErrorText: string | undefined
}

export interface SearchState {
  readonly query: string
  readonly showsResults: boolean
  readonly currentTab: SearchTab
  readonly resultsByTab: Readonly<Record<SearchTab, SearchTabResults>>
}

const NO_RESULTS: SearchTabResults = {
  items: [],
  loading: false,
  loadingMore: false,
  hasMore: true,
  nextPage: 0,
  errorText: undefined,
  loadMoreErrorText: undefined,
}

/**
 * Both tabs can share one object because updates build new objects and leave this one as it is.
 */
const BOTH_EMPTY = { chatAgent: NO_RESULTS, player: NO_RESULTS }

const FIRST_STATE: SearchState = { query: '', showsResults: false, currentTab: 'chatAgent', resultsByTab: BOTH_EMPTY }

/** The failure's sentence without the name of its type. */
export function searchErrorText(error: unknown): string {
  // "NetException: timed out" becomes "timed out". If nothing is left after trimming, the general
  // sentence is used.
  const text = error instanceof Error ? error.message : String(error)
  return text.replace(/^\w*Exception: /, '').trim() || '搜索失败，请重试'
}

export interface SearchController extends Watchable<SearchState> {
  runSearch(term: string): Promise<void>
  /** Back to the view before a search; the tab stays. */
  resetSearch(): void
  selectSearchTab(tab: SearchTab): Promise<void>
  /** After a failed first page. */
  retryTabSearch(): Promise<void>
  /** Called on every scroll near the end; does nothing while that would be too much. */
  loadMoreSearchResults(): Promise<void>
  /** After a failed further page. */
  resumeLoadMore(): Promise<void>
}

export function createSearchController(history = searchHistory): SearchController {
  const state = stateHolder(FIRST_STATE)
  // Number of the latest search or reset.
  let searches = 0

  const updateTabResults = (tab: SearchTab, change: Partial<SearchTabResults>) =>
    state.set((now) => {
      // Merges into the newest state, not into a copy read before an await, so changes to the
      // other tab in the meantime are kept.
      const changed = { ...now.resultsByTab[tab], ...change }
      return { ...now, resultsByTab: { ...now.resultsByTab, [tab]: changed } }
    })

  /** Answers of an earlier search, and of one that the user has left, are dropped. */
  function keepCurrent() {
    // Remembers the number at the time of the call. If search 1 is still waiting when search 2
    // starts, 1 no longer equals 2 and its answer is ignored. Switching tabs does not raise the
    // number, so a page for the tab just left is still stored there.
    const mine = searches
    return () => mine === searches && state.get().showsResults
  }

  const fetchPage = (tab: SearchTab, page: number): Promise<ResultPage<SearchResult>> =>
    (tab === 'player' ? searchPlayers : searchAgents)(state.get().query, page)

  async function runTabSearch(tab: SearchTab) {
    const isCurrent = keepCurrent()
    if (!isCurrent()) return
    // Old items stay in place during a retry, but the view shows the skeleton while loading is
    // true.
    updateTabResults(tab, { loading: true, errorText: undefined, loadMoreErrorText: undefined })
    try {
      const { items, hasMore } = await fetchPage(tab, 0)
      if (isCurrent()) updateTabResults(tab, { items, hasMore, nextPage: 1, loading: false })
    } catch (error) {
      if (isCurrent()) updateTabResults(tab, { errorText: searchErrorText(error), loading: false })
    }
  }

  async function loadMoreSearchResults() {
    const { currentTab: tab, resultsByTab } = state.get()
    const { loading, loadingMore, hasMore, errorText, loadMoreErrorText, nextPage } = resultsByTab[tab]
    const isCurrent = keepCurrent()
    // After a failed further page this stays shut until resumeLoadMore clears the error; otherwise
    // each scroll would repeat the failing request.
    if (!isCurrent() || loading || loadingMore || !hasMore || errorText || loadMoreErrorText) return
    // Set before the first await, so a second call in the same moment is already turned away.
    updateTabResults(tab, { loadingMore: true })
    try {
      const { items, hasMore } = await fetchPage(tab, nextPage)
      // loadingMore needs no clearing here: the search or reset that made this answer stale has
      // already replaced both tabs.
      if (!isCurrent()) return
      const all = [...state.get().resultsByTab[tab].items, ...items]
      updateTabResults(tab, { items: all, hasMore, nextPage: nextPage + 1, loadingMore: false })
    } catch (error) {
      if (isCurrent()) updateTabResults(tab, { loadMoreErrorText: searchErrorText(error), loadingMore: false })
    }
  }

  return {
    get: state.get,
    watch: state.watch,

    async runSearch(term) {
      const query = term.trim()
      if (!query) return
      // Has to come before runTabSearch, which takes the current number as its own. The patch
      // below must also come first, as the request reads the query from the state and needs
      // showsResults to be true.
      searches++
      void history.addSearchHistory(query)
      state.patch({ query, showsResults: true, resultsByTab: BOTH_EMPTY })
      await runTabSearch(state.get().currentTab)
    },

    resetSearch() {
      searches++
      state.patch({ query: '', showsResults: false, resultsByTab: BOTH_EMPTY })
    },

    async selectSearchTab(tab) {
      if (tab === state.get().currentTab) return
      state.patch({ currentTab: tab })
      const { items, loading, errorText, nextPage } = state.get().resultsByTab[tab]
      // Loads only a tab that was never asked. An empty answer has moved nextPage to 1, and a
      // failed one keeps its errorText and waits for the retry button.
      if (items.length === 0 && !loading && !errorText && nextPage === 0) await runTabSearch(tab)
    },

    retryTabSearch: () => runTabSearch(state.get().currentTab),
    loadMoreSearchResults,

    async resumeLoadMore() {
      // The error must go first, or the guard in loadMoreSearchResults would return at once.
      updateTabResults(state.get().currentTab, { loadMoreErrorText: undefined })
      await loadMoreSearchResults()
    },
  }
}
