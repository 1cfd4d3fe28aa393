import { stateHolder, type Watchable } from '@/core/holders'
import { pagedHolder } from '@/core/pagedHolder'
import { perUser } from '@/core/perUser'
import type { Page } from '@/core/router'
import { createSearchHistory } from '@/shared/searchHistory'
import { fetchSuggestions, type SearchSort, searchProducts } from '../api'
import type { MicroProduct } from '../records/product'

export const productHistory = perUser(() => createSearchHistory({ key: 'sim_micro_search_history', most: 10 }))

interface ProductSearchState {
  /** What the field holds. */
  readonly text: string
  readonly suggestions: readonly string[]
  readonly sort: SearchSort
  readonly inStockOnly: boolean
  readonly agentShopsOnly: boolean
  readonly hasSearched: boolean
}

export type ProductFilter = 'inStockOnly' | 'agentShopsOnly'

/** So long the typing rests before anybody is asked, in milliseconds. */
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
    /** A filter that was changed without a new search holds from the next page on. */
    load(page, { text, sort }) {
      const { inStockOnly, agentShopsOnly } = state.get()
      return searchProducts(page, { keyword: text, sort, inStockOnly, agentShopsOnly })
    },
    keyOf: ({ id }: MicroProduct) => id,
  })

  let timer: ReturnType<typeof setTimeout> | undefined
  let newest = 0
  /** Also what is on its way: it would cover the results. */
  function stopSuggesting() {
    clearTimeout(timer)
    newest++
  }
  page.onClose(stopSuggesting)

  async function suggest(text: string) {
    const mine = newest
    // a help while typing: without it the user types on
    const suggestions = await fetchSuggestions(text).catch(() => [])
    if (mine === newest) state.patch({ suggestions })
  }

  /** Without a word it finds everything. */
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
