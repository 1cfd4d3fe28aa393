import { stateHolder, type Watchable } from './holders'

export interface ListPage<T> {
  readonly items: readonly T[]
  readonly hasMore: boolean
  /** How many rows there are in all, where the service says so. */
  readonly total?: number
  /** What the next page is asked with, where that is no number. */
  readonly cursor?: string
  /** Keys of what the answer had and the list doesn't show: such a page has brought something, though no rows. */
  readonly leftOut?: readonly string[]
}

export interface PagedState<T> {
  readonly items: readonly T[]
  /** The first page is on its way, for the first time or anew. */
  readonly loading: boolean
  readonly loadingMore: boolean
  readonly hasMore: boolean
  readonly total: number | undefined
  /** Why the first page failed; rows that were there stay. */
  readonly error: unknown
  /** Why the next page failed: only a tap asks for it again. */
  readonly moreError: unknown
}

/** Answers other rows and leaves the given ones as they are. It may meet rows that have the change already. */
type Change<T> = (rows: readonly T[]) => readonly T[]

export interface PagedHolder<T> {
  readonly state: Watchable<PagedState<T>>
  /** The first page anew; the rows stay until it is there. Of several calls the newest counts. Never rejects. */
  refresh(): Promise<void>
  /**
   * The same when a long list is seen again: the rows behind the first page stay, and with them the user's place. Where
   * rows are missing from the first page, all pages that were loaded come anew; so they do with `whole`, for somebody who
   * looks at them. `quietly` is for looking again now and then: nobody hears of it unless it brings something, and it
   * gives way to every other load.
   */
  renew(options?: { whole?: boolean; quietly?: boolean }): Promise<void>
  /** The first load, unless somebody has asked for it already. */
  ensure(): Promise<void>
  /** For the end of the list coming near: does nothing when nothing more is to be had, or after a failure. */
  loadMore(): Promise<void>
  /** For the tap on a failed next page. */
  retryMore(): Promise<void>
  /**
   * What the user does to rows: removes one, likes one, marks all read. It shows at once, and answers that were asked
   * for before don't undo it. With `send` it is taken back, it alone, when that fails; the failure is thrown on.
   */
  edit(change: Change<T>, send?: () => Promise<unknown>): Promise<void>
  /** Forgets everything, also what is on its way. */
  reset(): void
}

interface PagedInputs<T, Q> {
  /** Pages count from 0. */
  load(page: number, query: Q, cursor: string | undefined): Promise<ListPage<T>>
  /** An empty key is nobody's: such rows are all kept. */
  keyOf(row: T): string
  /** Read at each refresh, such as a filter: the further pages go on with it, whatever is chosen meanwhile. */
  query?: () => Q
}

/** So many pages in a row may bring nothing new; then the list has ended, whatever the service says. */
const MOST_VAIN_PAGES = 3

const FIRST_STATE: PagedState<never> = {
  items: [],
  loading: true,
  loadingMore: false,
  hasMore: false,
  total: undefined,
  error: undefined,
  moreError: undefined,
}

/** A list that the service gives page by page. One request at a time. */
export function pagedHolder<T, Q = undefined>({ load, keyOf, query }: PagedInputs<T, Q>): PagedHolder<T> {
  const state = stateHolder<PagedState<T>>(FIRST_STATE)
  /** What the service knows; the unconfirmed changes lie over it. */
  let rows: readonly T[] = []
  let total: number | undefined
  let next: { page: number; query: Q; cursor: string | undefined } | undefined
  let unconfirmed: readonly Change<T>[] = []
  /** Confirmed while a request was on its way, whose answer may not know of them. */
  let confirmed: readonly Change<T>[] = []
  let newest = 0
  let isRunning = false
  /** Rows were taken away, and what lay behind them on the service has moved up: one page is asked for again. */
  let hasMovedUp = false

  const keyFor = (row: T) => keyOf(row) || row
  /** Each row once: what comes again takes its old place. */
  const unite = (all: readonly T[]) => [...new Map(all.map((row) => [keyFor(row), row])).values()]
  const apply = (changes: readonly Change<T>[], to: readonly T[]) =>
    changes.length > 0 ? unite(changes.reduce((rows, change) => change(rows), to)) : to

  function show(fields: Partial<PagedState<T>> = {}) {
    const items = apply(unconfirmed, rows)
    const shownTotal = total === undefined ? undefined : Math.max(0, total + items.length - rows.length)
    state.patch({ ...fields, items, total: shownTotal })
  }

  /** Whether rows are gone that should be among the first ones: those before the last of these. */
  function hasGap(first: readonly T[]): boolean {
    const keys = first.map(keyFor)
    const end = rows.findIndex((row) => keyFor(row) === keys.at(-1))
    const held = new Set(keys)
    return rows.slice(0, end < 0 ? undefined : end).some((row) => !held.has(keyFor(row)))
  }

  /** Loads until something new has come. Without `listed` the new rows take the place of all others, or of the first. */
  async function run(
    from: NonNullable<typeof next>,
    listed: readonly T[] | undefined,
    failure: 'error' | 'moreError' | undefined,
    keepsRest = false,
    isWhole = false,
  ) {
    const mine = ++newest
    isRunning = true
    confirmed = []
    const hadMovedUp = hasMovedUp
    hasMovedUp = false
    const looksBack = hadMovedUp && listed !== undefined && from.page > 0 && from.cursor === undefined
    const known = new Set(listed?.map(keyOf)).add('')
    const isNew = (row: T) => !known.has(keyOf(row))
    let fields: Partial<PagedState<T>> = failure ? {} : { error: undefined }
    try {
      const found: T[] = []
      const leftOut = new Set<string>()
      let vainPages = 0
      for (let place = looksBack ? { ...from, page: from.page - 1 } : from, pages = 1; ; pages++) {
        const answer = await load(place.page, place.query, place.cursor)
        if (mine !== newest) return
        found.push(...answer.items)
        place = { ...place, page: place.page + 1, cursor: answer.cursor }
        const isVain = !found.some(isNew)
        const leftOutBefore = leftOut.size
        for (const key of answer.leftOut ?? []) leftOut.add(key)
        if (leftOut.size === leftOutBefore) vainPages++
        if (answer.hasMore && ((isVain && vainPages < MOST_VAIN_PAGES) || (looksBack && pages === 1))) continue
        const fresh = unite(found)
        const changed = apply(confirmed, fresh)
        const keeps = keepsRest && answer.hasMore
        const lacksRows = keeps && (isWhole || hasGap(changed))
        if (lacksRows && next && pages < next.page) continue
        const first = new Set(fresh.map(keyFor))
        const rest = keeps && !lacksRows ? rows.filter((row) => !first.has(keyFor(row))) : []
        rows = unite([...(listed ? rows : []), ...changed, ...rest])
        total = answer.total === undefined ? undefined : answer.total + changed.length - fresh.length
        if (rest.length > 0) {
          // further down some may be gone as well
          hasMovedUp = true
          break
        }
        next = place
        fields = { ...fields, hasMore: answer.hasMore && !isVain }
        break
      }
    } catch (error) {
      if (mine !== newest) return
      fields = failure ? { [failure]: error } : {}
      hasMovedUp ||= hadMovedUp
    }
    isRunning = false
    show({ ...fields, loading: false, loadingMore: false })
  }

  async function loadMore() {
    const { loading, loadingMore, hasMore, moreError } = state.get()
    if (loading || loadingMore || !hasMore || moreError || !next) return
    state.patch({ loadingMore: true })
    await run(next, rows, 'moreError')
  }

  const beginning = () => ({ page: 0, query: query?.() as Q, cursor: undefined })
  const reload = (keepsRest: boolean, isWhole?: boolean) => {
    state.patch({ loading: true, loadingMore: false, error: undefined, moreError: undefined })
    return run(beginning(), undefined, 'error', keepsRest, isWhole)
  }
  const refresh = () => reload(false)

  return {
    state,
    refresh,
    async renew({ whole, quietly } = {}) {
      if (!quietly) await reload(true, whole)
      else if (!isRunning) await run(beginning(), undefined, undefined, true, whole)
    },
    loadMore,
    async ensure() {
      if (!next && !isRunning && !state.get().error) await refresh()
    },
    retryMore() {
      state.patch({ moreError: undefined })
      return loadMore()
    },
    async edit(change, send) {
      // one of its own, as the same function may be given twice
      const own: Change<T> = (rows) => change(rows)
      if (send) {
        unconfirmed = [...unconfirmed, own]
        show()
        try {
          await send()
        } catch (error) {
          unconfirmed = unconfirmed.filter((other) => other !== own)
          show()
          throw error
        }
        if (!unconfirmed.includes(own)) return
        unconfirmed = unconfirmed.filter((other) => other !== own)
      }
      confirmed = [...confirmed, own]
      const changed = apply([own], rows)
      if (total !== undefined) total = Math.max(0, total + changed.length - rows.length)
      if (changed.length < rows.length) hasMovedUp = true
      rows = changed
      show()
    },
    reset() {
      newest++
      isRunning = false
      rows = []
      total = next = undefined
      unconfirmed = confirmed = []
      state.reset()
    },
  }
}
