import { stateHolder, type Watchable } from '@/core/holders'
import { type PagedHolder, pagedHolder } from '@/core/pagedHolder'
import { fetchStoryDiscover } from './api'
import type { StorySummary } from './storySummary'

/** So long after the last key the typed text is searched. */
const QUIET = 420

export interface StoryList extends PagedHolder<StorySummary> {
  readonly searchText: Watchable<string>
  /** Changes the search text and searches when no further change comes. */
  type(text: string): void
  /** Changes the search text and searches at once. */
  search(text?: string): Promise<void>
  /** While its page isn't seen nothing is searched; `resume` makes up for it. */
  pause(): void
  resume(): void
}

/** The published stories with a search by words. */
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
