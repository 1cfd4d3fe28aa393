/*
 * Holds the state behind the list of recommended agents: the chosen category and keyword, the
 * tabs, and the paged list itself. A change goes into `choice` first, then `restart` empties the
 * list and loads it again with that choice. Typing waits for a pause before this happens, whereas
 * the search key and a change of tab start it at once.
 */
import { stateHolder, type Watchable } from '@/core/holders'
import { pagedHolder } from '@/core/pagedHolder'
import type { Page } from '@/core/router'
import { showToast } from '@/ui/feedback'
import { fetchDiscoverPage } from '../api'
import { ALL_CATEGORIES } from './discoverAgent'

/** The search begins when the user hasn't typed for this long, in milliseconds. */
const TYPING_PAUSE = 320

export function createDiscover(page: Pick<Page, 'onClose'>) {
  const choice = stateHolder({ category: ALL_CATEGORIES, keyword: '' })
  const categories = stateHolder<readonly string[]>([ALL_CATEGORIES])
  let timer: ReturnType<typeof setTimeout> | undefined
  page.onClose(() => clearTimeout(timer))

  const list = pagedHolder({
    async load(place, { category, keyword }) {
      const answer = await fetchDiscoverPage(place, { keyword, category: category === ALL_CATEGORIES ? '' : category })
      // Later pages, and answers without categories, leave the tabs as they are.
      if (place === 0 && answer.categories.length > 0) categories.set([ALL_CATEGORIES, ...answer.categories])
      return answer
    },
    keyOf: ({ agentId }) => agentId,
    query: choice.get,
  })

  function restart() {
    // Drops a search that still waits for its pause, or the same list would be loaded twice.
    clearTimeout(timer)
    list.reset()
    return list.refresh()
  }

  return {
    list,
    choice: choice as Watchable<ReturnType<typeof choice.get>>,
    categories: categories as Watchable<readonly string[]>,

    search(text: string) {
      const keyword = text.trim()
      // The text is trimmed before it is compared, so a space typed after 沈砚 neither starts a
      // search nor prolongs the pause.
      if (keyword === choice.get().keyword) return
      // Stored before the pause ends, so a tab chosen meanwhile already searches with this
      // keyword.
      choice.patch({ keyword })
      clearTimeout(timer)
      timer = setTimeout(restart, TYPING_PAUSE)
    },
    /** For the keyboard's search key: searches at once, even for the same text. */
    searchNow(text: string) {
      choice.patch({ keyword: text.trim() })
      void restart()
    },
    chooseCategory(category: string) {
      if (category === choice.get().category) return
      choice.patch({ category })
      void restart()
    },
    async refresh() {
      await list.refresh()
      if (!list.state.get().error) showToast('已刷新智能体列表')
    },
  }
}

export type Discover = ReturnType<typeof createDiscover>
