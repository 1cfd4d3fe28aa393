import { stateHolder, type Watchable } from '@/core/holders'
import { type PagedHolder, pagedHolder } from '@/core/pagedHolder'
import { fetchStoryDiscover } from './api'
import type { StorySummary } from './storySummary'

/** How long after the last typed character the search starts. */
const QUIET = 420

export interface StoryList extends PagedHolder<StorySummary> {
  readonly searchText: Watchable<string>
  /** Changes the search text, and searches when the user stops typing. */
  type(text: string): void
  /** Changes the search text and searches at once. */
  search(text?: string): Promise<void>
  /** Stops searching while the page isn't visible. `resume` catches up on it. */
  pause(): void
  resume(): void
}

/** Creates the list of published stories with its search. */
export function createStoryList(fetchPage = fetchStoryDiscover): StoryList {
  const searchText = stateHolder('')
  const list = pagedHolder({ query: searchText.get, load: fetchPage, keyOf: ({ storyId }) => storyId })
  let timer: ReturnType<typeof setTimeout> | undefined
  let isSearchDue = false

  const refresh = () => {
    clearTimeout(timer)
    isSearchDue = false
    return list.refresh()
  }
  const startTimer = () => {
    clearTimeout(timer)
    isSearchDue = true
    timer = setTimeout(refresh, QUIET)
  }
  return {
    ...list,
    refresh,
    searchText,
    type(text) {
      searchText.set(text)
      startTimer()
    },
    search(text = searchText.get()) {
      searchText.set(text)
      return refresh()
    },
    pause: () => clearTimeout(timer),
    resume() {
      if (isSearchDue) startTimer()
    },
  }
}
