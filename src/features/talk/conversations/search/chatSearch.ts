/*
 * Keeps the state of one chat's search and makes sure that only the newest request may change it.
 * Typing restarts a timer, and the search it starts reads the text from the state when it runs.
 * Closing the page stops a waiting timer.
 */
import { apiErrorTextOr } from '@/core/api'
import { stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import type { ChatHistoryEntry, ChatHistorySource } from './chatHistory'

const PAUSE_MS = 400

const firstState = {
  text: '',
  results: [] as readonly ChatHistoryEntry[],
  searching: false,
  /** The query of the current results. Empty before the first search. */
  lastQuery: '',
  errorText: undefined as string | undefined,
}

/** Searches one chat while the user types. */
export function createChatSearch(page: Pick<Page, 'latest' | 'onClose'>, source: ChatHistorySource) {
  const state = stateHolder(firstState)
  let timer: ReturnType<typeof setTimeout> | undefined
  page.onClose(() => clearTimeout(timer))

  async function search() {
    clearTimeout(timer)
    // Takes the turn before the check for an empty query. `clear` relies on this: its search ends
    // early without a request, yet still outdates one that is running.
    const isLatest = page.latest('search')
    const query = state.get().text.trim()
    if (!query) return state.patch({ results: [], lastQuery: '', errorText: undefined, searching: false })
    state.patch({ searching: true, errorText: undefined })
    try {
      const results = await source.searchEntries(query)
      if (isLatest()) state.patch({ results, lastQuery: query, searching: false })
    } catch (error) {
      if (isLatest()) state.patch({ searching: false, errorText: apiErrorTextOr(error, '搜索失败，请稍后重试') })
    }
  }

  return {
    state,
    search,
    type(text: string) {
      state.patch({ text })
      clearTimeout(timer)
      timer = setTimeout(search, PAUSE_MS)
    },
    clear() {
      state.patch({ text: '' })
      return search()
    },
  }
}
