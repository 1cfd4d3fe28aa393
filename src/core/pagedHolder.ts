import { stateHolder, type Watchable } from './holders'
import { type Change, type ListPage, NOTHING_KNOWN, type PagedRows, type Plan, placeAfter, rowRules } from './pagedRows'

export type { ListPage }

export interface PagedState<T> {
  readonly items: readonly T[]
  /** The first page is being loaded, for the first time or again. */
  readonly loading: boolean
  readonly loadingMore: boolean
  readonly hasMore: boolean
  readonly total: number | undefined
  /** Why the first page failed; rows that were there stay. */
  readonly error: unknown
  /** Why the next page failed. It is only requested again when the user taps. */
  readonly moreError: unknown
}

export interface PagedHolder<T> {
  readonly state: Watchable<PagedState<T>>
  /**
   * Loads the first page again. The rows stay until it has arrived. Of several calls only the newest counts. Never
   * rejects.
   */
  refresh(): Promise<void>
  /**
   * For a long list that is shown again: loads the first page and keeps the rows behind it, so that users stay where
   * they were. If rows are missing from the new first page, all pages loaded so far are loaded again; with `whole` this
   * always happens. `quietly` is for checks in the background: no loading state, no error, and any other load takes
   * precedence.
   */
  renew(options?: { whole?: boolean; quietly?: boolean }): Promise<void>
  /** Loads the first page, unless that has already been requested. */
  ensure(): Promise<void>
  /** The first load of a list that already has rows from an earlier time: the service's first page comes after them. */
  goOnFrom(rows: readonly T[]): Promise<void>
  /** Loads the next page when the user comes near the end. Does nothing if there is none, or after a failure. */
  loadMore(): Promise<void>
  /** For the tap on a failed next page. */
  retryMore(): Promise<void>
  /**
   * Changes rows, for example when the user deletes or likes one. The change shows at once, and answers to earlier
   * requests don't undo it. If `send` fails, only this change is undone, and the error is thrown.
   */
  edit(change: Change<T>, send?: () => Promise<unknown>): Promise<void>
  /** Empties the list. The answers of running requests no longer count. */
  reset(): void
}

interface PagedInputs<T, Q> {
  /** Pages count from 0. */
  load(page: number, query: Q, cursor: string | undefined): Promise<ListPage<T>>
  /** Identifies a row. Rows with an empty key are never treated as duplicates. */
  keyOf(row: T): string
  /** The current filter, for example. It is read at each refresh and then used for all further pages. */
  query?: () => Q
}

const FIRST_STATE: PagedState<never> = {
  items: [],
  loading: true,
  loadingMore: false,
  hasMore: false,
  total: undefined,
  error: undefined,
  moreError: undefined,
}

/**
 * A list that is loaded page by page, with one request at a time. What an answer does to the rows is decided in
 * `pagedRows.ts`.
 */
export function pagedHolder<T, Q = undefined>({ load, keyOf, query }: PagedInputs<T, Q>): PagedHolder<T> {
  const state = stateHolder<PagedState<T>>(FIRST_STATE)
  const { applyChange, takePages } = rowRules<T, Q>(keyOf)
  /** The rows as the service has them. What the screen shows is this plus the unconfirmed changes. */
  let known: PagedRows<T, Q> = NOTHING_KNOWN
  let unconfirmed: readonly Change<T>[] = []
  /** The newest load, with the changes confirmed since it began. Older loads no longer count. */
  let running: { readonly changes: Change<T>[] } | undefined

  function show(fields: Partial<PagedState<T>> = {}) {
    const { rows: items, total, hasMore } = unconfirmed.reduce(applyChange, known)
    state.patch({ ...fields, items, total, hasMore })
  }

  async function run(plan: Plan<Q>, quietly = false) {
    const before = known
    const mine = { changes: [] }
    running = mine
    const failure = plan.replaces === 'none' ? 'moreError' : 'error'
    let fields: Partial<PagedState<T>> = { [failure]: undefined }
    try {
      const pages: ListPage<T>[] = []
      let taken: typeof known | undefined
      while (!taken) {
        const { page, query, cursor } = placeAfter(pages, plan.from)
        pages.push(await load(page, query, cursor))
        if (running !== mine) return
        taken = takePages(before, plan, pages, mine.changes)
      }
      known = taken
    } catch (error) {
      if (running !== mine) return
      fields = quietly ? {} : { [failure]: error }
    }
    running = undefined
    show({ ...fields, loading: false, loadingMore: false })
  }

  const findStart = () => ({ page: 0, query: query?.() as Q, cursor: undefined })
  function runFromStart(plan: Omit<Plan<Q>, 'from'>, quietly?: boolean) {
    if (!quietly) state.patch({ loading: true, loadingMore: false, error: undefined, moreError: undefined })
    return run({ ...plan, from: findStart() }, quietly)
  }
  const refresh = () => runFromStart({ pages: 1, replaces: 'all' })

  async function loadMore() {
    const { loading, loadingMore, hasMore, moreError } = state.get()
    const { next, hasMovedUp } = known
    if (loading || loadingMore || !hasMore || moreError || !next) return
    state.patch({ loadingMore: true })
    // rows may have moved up into the last page, so it is loaded again with the next one
    if (hasMovedUp && next.cursor === undefined)
      await run({ from: { ...next, page: next.page - 1 }, pages: 2, replaces: 'none' })
    else await run({ from: next, pages: 1, replaces: 'none' })
  }

  return {
    state,
    refresh,
    async renew({ whole, quietly } = {}) {
      if (quietly && running) return
      const pages = whole ? (known.next?.page ?? 1) : 1
      await runFromStart({ pages, replaces: whole ? 'all' : 'first' }, quietly)
    },
    loadMore,
    async ensure() {
      if (!known.next && !running && !state.get().error) await refresh()
    },
    goOnFrom(rows) {
      known = { ...NOTHING_KNOWN, rows, hasMore: true, next: findStart() }
      show({ loading: false })
      return loadMore()
    },
    retryMore() {
      state.patch({ moreError: undefined })
      return loadMore()
    },
    async edit(change, send) {
      // wrapped, because the same function may be given twice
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
      running?.changes.push(own)
      known = applyChange(known, own)
      show()
    },
    reset() {
      running = undefined
      known = NOTHING_KNOWN
      unconfirmed = []
      state.reset()
    },
  }
}
