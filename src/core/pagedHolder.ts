import { stateHolder, type Watchable } from './holders'
import { type Change, type ListPage, NOTHING_KNOWN, type PagedRows, type Plan, placeAfter, rowRules } from './pagedRows'

export type { ListPage }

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
  /** The first load for a list that has rows already, from an earlier time: the service's first page comes behind them. */
  goOnFrom(rows: readonly T[]): Promise<void>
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

const FIRST_STATE: PagedState<never> = {
  items: [],
  loading: true,
  loadingMore: false,
  hasMore: false,
  total: undefined,
  error: undefined,
  moreError: undefined,
}

/** A list that the service gives page by page. One request at a time; `pagedRows` says what an answer does to the rows. */
export function pagedHolder<T, Q = undefined>({ load, keyOf, query }: PagedInputs<T, Q>): PagedHolder<T> {
  const state = stateHolder<PagedState<T>>(FIRST_STATE)
  const { applyChange, takePages } = rowRules<T, Q>(keyOf)
  /** What the service knows; the unconfirmed changes lie over it. */
  let known: PagedRows<T, Q> = NOTHING_KNOWN
  let unconfirmed: readonly Change<T>[] = []
  /** The newest load, with what was confirmed since it began. Older ones don't count any more. */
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
    // the last page comes again where it may hold rows that nobody has seen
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
