import { stateHolder, type Watchable } from '@/core/holders'
import { cleanErrorText } from '@/ui/text/cleanErrorText'
import { fetchStoryDiscover, type StorySummary } from './storySummary'

export interface StoryListState {
  readonly searchText: string
  readonly stories: readonly StorySummary[]
  readonly loading: boolean
  readonly loadingMore: boolean
  readonly hasMore: boolean
  readonly errorText: string | undefined
  /** The stories are those of an earlier search, because the last one failed. */
  readonly isOutdated: boolean
}

/** So long after the last key the typed text is searched. */
const QUIET = 420

export interface StoryList {
  readonly state: Watchable<StoryListState>
  /** From the first page on; of several calls the last one wins, whatever arrives first. */
  reload(): Promise<void>
  /** Loads unless somebody did already. */
  loadOnce(): void
  loadMore(): Promise<void>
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
  const state = stateHolder<StoryListState>({
    searchText: '',
    stories: [],
    loading: true,
    loadingMore: false,
    hasMore: true,
    errorText: undefined,
    isOutdated: false,
  })
  let nextPage = 1
  let newest = 0
  let timer: ReturnType<typeof setTimeout> | undefined
  let isSearchDue = false

  const forgetSearch = () => {
    clearTimeout(timer)
    isSearchDue = false
  }

  async function load() {
    const mine = newest
    const page = nextPage
    let result: Partial<StoryListState>
    try {
      const answer = await fetchPage(page, state.get().searchText)
      if (mine !== newest) return
      nextPage = answer.page + 1
      const listed = page === 1 ? [] : state.get().stories
      const known = new Set(listed.map(({ storyId }) => storyId))
      const added = answer.items.filter(({ storyId }) => !known.has(storyId))
      result = { stories: [...listed, ...added], hasMore: answer.hasMore, errorText: undefined, isOutdated: false }
    } catch (error) {
      result = { errorText: cleanErrorText(error, '故事加载失败'), isOutdated: page === 1 }
    }
    if (mine === newest) state.patch({ ...result, loading: false, loadingMore: false })
  }

  const reload = () => {
    newest++
    nextPage = 1
    forgetSearch()
    state.patch({ loading: true, loadingMore: false, hasMore: true, errorText: undefined })
    return load()
  }
  const startTimer = () => {
    clearTimeout(timer)
    isSearchDue = true
    timer = setTimeout(reload, QUIET)
  }
  return {
    state,
    reload,
    loadOnce() {
      if (newest === 0) void reload()
    },
    async loadMore() {
      const { loading, loadingMore, hasMore } = state.get()
      if (loading || loadingMore || !hasMore) return
      state.patch({ loadingMore: true })
      await load()
    },
    type(searchText) {
      state.patch({ searchText })
      startTimer()
    },
    search(searchText = state.get().searchText) {
      state.patch({ searchText })
      return reload()
    },
    pause: () => clearTimeout(timer),
    resume() {
      if (isSearchDue) startTimer()
    },
  }
}
