/*
 * Runs a search and holds its query, the selected tab and one paged list per tab. Both lists get
 * the query from the shared state, so a search first resets them, then sets the query, and only
 * then asks for the first page. The list of the other tab stays unloaded until that tab is
 * selected.
 */
import { stateHolder, type Watchable } from '@/core/holders'
import { type PagedHolder, pagedHolder } from '@/core/pagedHolder'
import { searchAgents, searchPlayers } from './api'
import type { SearchResult } from './records'
import { searchHistory } from './searchHistory'

export type SearchTab = 'chatAgent' | 'player'

export interface SearchState {
  readonly query: string
  readonly showsResults: boolean
  readonly currentTab: SearchTab
}

export interface SearchController {
  readonly state: Watchable<SearchState>
  readonly results: Readonly<Record<SearchTab, PagedHolder<SearchResult>>>
  runSearch(term: string): Promise<void>
  /** Returns to the view before the search. The selected tab stays. */
  resetSearch(): void
  selectSearchTab(tab: SearchTab): Promise<void>
}

/**
 * Ids need to be unique only within one list, so an agent and a player may share one.
 */
const keyOf = ({ id }: SearchResult) => id

export function createSearchController(history = searchHistory): SearchController {
  const state = stateHolder<SearchState>({ query: '', showsResults: false, currentTab: 'chatAgent' })
  const query = () => state.get().query
  const results: SearchController['results'] = {
    chatAgent: pagedHolder<SearchResult, string>({ query, load: (page, text) => searchAgents(text, page), keyOf }),
    player: pagedHolder<SearchResult, string>({ query, load: (page, text) => searchPlayers(text, page), keyOf }),
  }
  return {
    state,
    results,

    async runSearch(term) {
      const query = term.trim()
      if (!query) return
      // Not awaited, so that storing the term doesn't delay the search.
      void history.addSearchHistory(query)
      // The hidden list is reset too, or its tab would still show the results of the previous
      // query.
      for (const list of Object.values(results)) list.reset()
      state.patch({ query, showsResults: true })
      await results[state.get().currentTab].ensure()
    },

    /** Keeps the results until the next search, because their view is still fading out. */
    resetSearch: () => state.patch({ query: '', showsResults: false }),

    async selectSearchTab(currentTab) {
      state.patch({ currentTab })
      // Before a search there is nothing to load; `runSearch` later picks up the tab that was
      // selected here.
      if (state.get().showsResults) await results[currentTab].ensure()
    },
  }
}
