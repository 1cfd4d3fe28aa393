import { useEffect, useSyncExternalStore } from 'react'
import { createStore } from 'zustand/vanilla'
import { onAppLifecycle } from './appLife'
import { isGone } from './refusals'

/**
 * State lives outside React, in small holders. A screen watches one with `useHolder`; everything else reads
 * `get()` and writes `set()`.
 */
export interface Watchable<T> {
  get(): T
  /** Calls the listener after every change. Returns a function that removes it. */
  watch(listener: (value: T) => void): () => void
}

export interface StateHolder<T> extends Watchable<T> {
  set(next: T | ((value: T) => T)): void
  /** Merges fields into a value that is an object. */
  patch(fields: Partial<T>): void
  /** Back to the first value. */
  reset(): void
}

export function stateHolder<T>(first: T): StateHolder<T> {
  const store = createStore<{ value: T }>(() => ({ value: first }))
  const get = () => store.getState().value
  const set: StateHolder<T>['set'] = (next) => {
    const value = typeof next === 'function' ? (next as (value: T) => T)(get()) : next
    if (!Object.is(value, get())) store.setState({ value })
  }
  return {
    get,
    set,
    patch: (fields) => set((value) => ({ ...value, ...fields })),
    reset: () => set(() => first),
    watch: (listener) => store.subscribe((state) => listener(state.value)),
  }
}

/** A value computed from other holders. Watchers are only called when it really changes. */
export function derivedHolder<T>(read: () => T, sources: readonly Watchable<unknown>[]): Watchable<T> {
  return {
    get: read,
    watch(listener) {
      let last = read()
      const compare = () => {
        const next = read()
        if (Object.is(next, last)) return
        last = next
        listener(next)
      }
      const stops = sources.map((source) => source.watch(compare))
      return () => {
        for (const stop of stops) stop()
      }
    },
  }
}

export interface AsyncState<T> {
  readonly loading: boolean
  /** An answer has arrived, even if it had no data. */
  readonly loaded: boolean
  /**
   * The last value that arrived. It stays during a refresh and after a failed one, unless the service says that the
   * record no longer exists.
   */
  readonly value: T | undefined
  readonly error: unknown
}

export interface AsyncHolder<T> {
  readonly state: Watchable<AsyncState<T>>
  /**
   * Loads again. Of several loads only the newest counts, and callers of older ones wait for it too: afterwards the
   * state is never older than the call. Never rejects: the failure is in the state.
   */
  refresh(): Promise<void>
  /** For a page that is shown again. A load that began less than a second ago is new enough and isn't repeated. */
  refreshOnReturn(): Promise<void>
  /** For checks in the background: no loading state, no error, and any other load takes precedence. */
  renewQuietly(): Promise<void>
  /** Loads when nothing was loaded yet and nothing is on its way. */
  ensure(): Promise<void>
  /** Sets a value. The answer of a running load no longer counts. */
  set(next: T | ((value: T | undefined) => T)): void
  /** Forgets value and error, and drops a running load. */
  reset(): void
}

/** Nobody can leave a page, change something elsewhere and return in less time. */
const JUST_NOW_MS = 1000

export function asyncHolder<T>(load: () => Promise<T>): AsyncHolder<T> {
  const empty: AsyncState<T> = { loading: false, loaded: false, value: undefined, error: undefined }
  const state = stateHolder(empty)
  const failureOf = (error: unknown): Partial<AsyncState<T>> => (isGone(error) ? { ...empty, error } : { error })
  let newest = 0
  let running: Promise<void> | undefined
  let begunAt = 0
  const refresh = () => {
    const mine = ++newest
    begunAt = Date.now()
    state.patch({ loading: true })
    const settle = (result: Partial<AsyncState<T>>) => {
      if (mine === newest) state.patch({ loading: false, error: undefined, ...result })
    }
    const attempt = async () => {
      try {
        settle({ value: await load(), loaded: true })
      } catch (error) {
        settle(failureOf(error))
      }
    }
    const run: Promise<void> = attempt()
      .then(() => (running === run ? undefined : running))
      .finally(() => {
        if (running === run) running = undefined
      })
    running = run
    return run
  }
  return {
    state,
    refresh,
    refreshOnReturn: async () => (running && Date.now() - begunAt < JUST_NOW_MS ? running : refresh()),
    async renewQuietly() {
      if (running) return running
      const mine = ++newest
      try {
        const value = await load()
        if (mine === newest) state.patch({ loaded: true, value, error: undefined })
      } catch (error) {
        // other failures don't matter: there will be another check
        if (mine === newest && isGone(error)) state.patch(failureOf(error))
      }
    },
    ensure: async () => (state.get().loaded ? undefined : (running ?? refresh())),
    set(next) {
      newest++
      const value = typeof next === 'function' ? (next as (value: T | undefined) => T)(state.get().value) : next
      state.set({ loading: false, loaded: true, value, error: undefined })
    },
    reset() {
      newest++
      running = undefined
      state.set(empty)
    },
  }
}

/** One holder for each key; keys that are equal by value share theirs. */
export function holderFamily<K, H>(make: (key: K) => H, keyText: (key: K) => string = JSON.stringify) {
  const members = new Map<string, H>()
  const holds = new Map<H, number>()
  const of = (key: K): H => {
    const text = keyText(key)
    const known = members.get(text)
    if (known !== undefined) return known
    const made = make(key)
    members.set(text, made)
    return made
  }
  return {
    of,
    /** For a page. The holder is dropped when the last page that uses it closes, and made again when needed. */
    hold(page: { onClose(listener: () => void): unknown }, key: K): H {
      const member = of(key)
      holds.set(member, (holds.get(member) ?? 0) + 1)
      page.onClose(() => {
        const left = (holds.get(member) ?? 1) - 1
        if (left > 0) return holds.set(member, left)
        holds.delete(member)
        if (members.get(keyText(key)) === member) members.delete(keyText(key))
      })
      return member
    },
    drop(key: K) {
      members.delete(keyText(key))
    },
    clear: () => members.clear(),
    all: () => [...members.values()],
  }
}

/** Renders the component again when the holder changes; with `pick`, only when the picked part does. */
export function useHolder<T>(holder: Watchable<T>): T
export function useHolder<T, P>(holder: Watchable<T>, pick: (value: T) => P): P
export function useHolder<T, P>(holder: Watchable<T>, pick?: (value: T) => P): T | P {
  const read = () => (pick ? pick(holder.get()) : holder.get())
  return useSyncExternalStore(holder.watch, read, read)
}

/**
 * Watches a holder, and loads it if that hasn't happened yet. It reports "loading" from the first frame, so that a page
 * never shows its empty state before the first answer. While it loads there is no error, so that trying again shows.
 */
export function useLoaded<T>(holder: AsyncHolder<T>): AsyncState<T> {
  const state = useHolder(holder.state)
  const isUntouched = !state.loaded && !state.loading && state.error === undefined
  useEffect(() => void holder.ensure(), [holder])
  // it may be reset while the component is on the screen
  useEffect(() => {
    if (isUntouched) void holder.ensure()
  }, [holder, isUntouched])
  return isUntouched || state.loading ? { ...state, loading: true, error: undefined } : state
}

/**
 * The same for data that can change elsewhere: it is loaded again whenever the page opens or is shown again, and when
 * the user returns to the app.
 */
export function useFreshlyLoaded<T>(holder: AsyncHolder<T>): AsyncState<T> {
  useEffect(() => {
    if (holder.state.get().loaded) void holder.refreshOnReturn()
    return onAppLifecycle((life) => {
      if (life === 'resumed' && holder.state.get().loaded) void holder.renewQuietly()
    })
  }, [holder])
  return useLoaded(holder)
}
