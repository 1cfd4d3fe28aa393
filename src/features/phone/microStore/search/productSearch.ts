import { stateHolder, type Watchable } from '@/core/holders'
import { pagedHolder } from '@/core/pagedHolder'
import { perUser } from '@/core/perUser'
import type { Page } from '@/core/router'
import { createSearchHistory } from '@/shared/searchHistory'
import { fetchSuggestions, type SearchSort, searchProducts } from '../api'
import type { MicroProduct } from '../records/product'

export const productHistory = perUser(() => createSearchHistory({ key: 'sim_micro_search_history', most: 10 }))

interface ProductSearchState {
  /** The text in the search field. */
  readonly text: string
  readonly suggestions: readonly string[]
  readonly sort: SearchSort
  readonly inStockOnly: boolean
  readonly agentShopsOnly: boolean
  readonly hasSearched: boolean
}

export type ProductFilter = 'inStockOnly' | 'agentShopsOnly'

/** How long to wait after the last key before loading suggestions, in milliseconds. */
const REST = 260

export function createProductSearch(page: Pick<Page, 'onClose'>, keyword: string) {
  const state = stateHolder<ProductSearchState>({
    text: keyword.trim(),
    suggestions: [],
    sort: 'DEFAULT',
    inStockOnly: false,
    agentShopsOnly: false,
    hasSearched: false,
  })
  const results = pagedHolder({
    query: () => state.get(),
    /** Reads the filters for every page: changes without a new search apply from the next page on. */
    load(page, { text, sort }) {
      const { inStockOnly, agentShopsOnly } = state.get()
      return searchProducts(page, { keyword: text, sort, inStockOnly, agentShopsOnly })
    },
    keyOf: ({ id }: MicroProduct) => id,
  })

  let timer: ReturnType<typeof setTimeout> | undefined
  let newest = 0
  /** Also ignores suggestions that are still being loaded, as they would cover the results. */
  function stopSuggesting() {
    clearTimeout(timer)
    newest++
  }
  page.onClose(stopSuggesting)

  async function suggest(text: string) {
    const mine = newest
    // suggestions are optional, so a failure isn't reported
    const suggestions = await fetchSuggestions(text).catch(() => [])
    if (mine === newest) state.patch({ suggestions })
  }

  /** An empty text finds all products. */
  async function search(term = state.get().text): Promise<void> {
    const text = term.trim()
    stopSuggesting()
    state.patch({ text, suggestions: [], hasSearched: true })
    void productHistory.addSearchHistory(text)
    results.reset()
    await results.refresh()
  }
  if (state.get().text) void search()

  return {
    state: state as Watchable<ProductSearchState>,
    results,
    search,

    write(text: string) {
      stopSuggesting()
      state.patch({ text })
      if (text.trim()) timer = setTimeout(() => void suggest(text), REST)
      else state.patch({ suggestions: [] })
    },

    sortBy(sort: SearchSort) {
      if (sort === state.get().sort) return
      state.patch({ sort })
      if (state.get().hasSearched) void search()
    },

    setFilter: (filter: ProductFilter, isOn: boolean) => state.patch({ [filter]: isOn }),
  }
}

export type ProductSearch = ReturnType<typeof createProductSearch>
