import { stateHolder, type Watchable } from '@/core/holders'
import { type UserPrefs, userPrefs } from '@/core/userPrefs'

export interface SearchHistory {
  readonly state: Watchable<readonly string[]>
  addSearchHistory(term: string): Promise<void>
  removeSearchHistoryTerm(term: string): Promise<void>
  clearSearchHistory(): Promise<void>
}

interface HistoryPlace {
  /** The key in the user's prefs. */
  key: string
  /** The maximum number of terms. */
  most: number
}

/** The user's latest searches on this device, newest first and without duplicates. Use this inside `perUser`. */
export function createSearchHistory(
  { key, most }: HistoryPlace,
  store: Pick<UserPrefs, 'readTextList' | 'write' | 'remove'> = userPrefs(),
): SearchHistory {
  const terms = stateHolder<readonly string[]>([])
  const loaded = store
    .readTextList(key)
    .then((stored = []) => terms.set(stored.filter((term) => typeof term === 'string')))
    .catch((error) => console.debug('搜索历史读取失败:', error))

  /** Waits for the stored terms, because they would be overwritten otherwise. */
  async function change(edit: (terms: readonly string[]) => readonly string[]) {
    await loaded
    const changed = edit(terms.get())
    terms.set(changed)
    try {
      await (changed.length > 0 ? store.write(key, [...changed]) : store.remove(key))
    } catch (error) {
      console.debug('搜索历史保存失败:', error)
    }
  }
  return {
    state: terms,
    async addSearchHistory(term) {
      const added = term.trim()
      if (added) await change((old) => [added, ...old.filter((other) => other !== added)].slice(0, most))
    },
    removeSearchHistoryTerm: (term) => change((old) => old.filter((other) => other !== term)),
    clearSearchHistory: () => change(() => []),
  }
}
