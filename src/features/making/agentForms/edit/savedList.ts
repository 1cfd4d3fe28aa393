import { apiErrorTextOr } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { isRefusal } from '@/shared/outbox'
import { advanceList, type EntryRules, findUnsaved, isToBeSaved, type ListNews } from './listCourse'
import type { UnsavedList } from './unsavedList'

interface SavedListState<T> {
  readonly phase: 'waiting' | 'loading' | 'loaded' | 'failed'
  /** Why the list could not be loaded. */
  readonly errorText: string
  readonly base: readonly T[] | undefined
  readonly unheard: readonly T[] | undefined
}

interface ListOptions<T> extends EntryRules<T> {
  /** The list in the form. */
  read(): readonly T[]
  write(list: readonly T[]): void
  fetch(): Promise<readonly T[]>
  send(list: readonly T[]): Promise<void>
}

/** A list in the form that is loaded and saved separately from the agent. */
export function createSavedList<T>(options: ListOptions<T>) {
  const { read, write, fetch, send } = options
  const state = stateHolder<SavedListState<T>>({
    phase: 'waiting',
    errorText: '',
    base: undefined,
    unheard: undefined,
  })
  const now = () => ({ list: read(), base: state.get().base, unheard: state.get().unheard })

  function tell(news: ListNews<T>) {
    const { list, base, unheard } = advanceList(now(), news, options)
    state.patch({ base, unheard })
    if (list !== read()) write(list)
  }
  const renew = async () => tell({ what: 'came', latest: await fetch() })

  async function load() {
    state.patch({ phase: 'loading', errorText: '' })
    try {
      await renew()
      state.patch({ phase: 'loaded' })
    } catch (error) {
      state.patch({ phase: 'failed', errorText: apiErrorTextOr(error, '请稍后重试') })
      throw error
    }
  }
  const isLoaded = () => state.get().phase === 'loaded'

  let loading: Promise<void> | undefined
  /** Loads the service's list into the form, once. Throws if that fails. */
  async function ensure(): Promise<void> {
    if (isLoaded()) return
    loading ??= load().finally(() => {
      loading = undefined
    })
    return loading
  }

  return {
    state: state as Watchable<SavedListState<T>>,
    ensure,
    isLoaded,
    /** Always false until the service's list has been loaded. */
    isChanged: () => isLoaded() && isToBeSaved(now(), options),
    findUnsaved: () => findUnsaved(now(), options),

    /** Restores unsaved changes. Returns a function that undoes this. */
    async restore(unsaved: UnsavedList<T>): Promise<() => void> {
      await ensure().catch(() => {})
      const before = now()
      tell({ what: 'returned', unsaved })
      const restored = read()
      return () => {
        if (read() !== restored) return
        state.patch({ base: before.base })
        write(before.list)
      }
    },

    drop: () => tell({ what: 'dropped' }),

    /** Replaces the service's list. That is loaded again first, so that changes of another device aren't lost. */
    async save(): Promise<void> {
      if (!isToBeSaved(now(), options)) return
      await (isLoaded() ? renew() : ensure())
      if (!isToBeSaved(now(), options)) return
      tell({ what: 'sent' })
      try {
        await send(state.get().unheard ?? [])
        tell({ what: 'taken' })
      } catch (error) {
        if (isRefusal(error)) tell({ what: 'refused' })
        throw error
      }
    },
  }
}
