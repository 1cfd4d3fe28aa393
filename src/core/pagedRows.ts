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

/** What a page is asked with; pages count from 0. */
interface Place<Q> {
  readonly page: number
  readonly query: Q
  readonly cursor: string | undefined
}

/** What is known of a list. */
export interface PagedRows<T, Q> {
  readonly rows: readonly T[]
  readonly total: number | undefined
  readonly hasMore: boolean
  /** Where it goes on, behind so many pages; missing until the first one was there. */
  readonly next: Place<Q> | undefined
  /** Rows were taken away, and what lay behind them on the service has moved up, maybe into the last page. */
  readonly hasMovedUp: boolean
}

export const NOTHING_KNOWN: PagedRows<never, never> = {
  rows: [],
  total: undefined,
  hasMore: false,
  next: undefined,
  hasMovedUp: false,
}

/** What is asked for. */
export interface Plan<Q> {
  readonly from: Place<Q>
  /** So many at least, if there are as many. */
  readonly pages: number
  /** Which rows give way to the new ones. With `first`, those behind them stay, unless some are missing before these. */
  readonly replaces: 'none' | 'first' | 'all'
}

/** Answers other rows and leaves the given ones as they are. It may meet rows that have the change already. */
export type Change<T> = (rows: readonly T[]) => readonly T[]

/** So many pages in a row may bring nothing new; then the list has ended, whatever the service says. */
const MOST_VAIN_PAGES = 3

export function placeAfter<Q>(pages: readonly ListPage<unknown>[], from: Place<Q>): Place<Q> {
  const last = pages.at(-1)
  return last ? { ...from, page: from.page + pages.length, cursor: last.cursor } : from
}

/** Of pages without new rows: whether the last ones had nothing else to leave out either. */
function repeatThemselves(pages: readonly ListPage<unknown>[]): boolean {
  const countLeftOut = (some: typeof pages) => new Set(some.flatMap(({ leftOut = [] }) => leftOut)).size
  return pages.length >= MOST_VAIN_PAGES && countLeftOut(pages) === countLeftOut(pages.slice(0, -MOST_VAIN_PAGES))
}

/** What the user's changes and the service's answers do to a list. An empty key is nobody's: such rows are all kept. */
export function rowRules<T, Q>(keyOf: (row: T) => string) {
  const keyFor = (row: T) => keyOf(row) || row
  /** Each row once: what comes again takes its old place. */
  const unite = (rows: readonly T[]) => [...new Map(rows.map((row) => [keyFor(row), row])).values()]

  function applyChange(known: PagedRows<T, Q>, change: Change<T>): PagedRows<T, Q> {
    const rows = unite(change(known.rows))
    const added = rows.length - known.rows.length
    const total = known.total === undefined ? undefined : Math.max(0, known.total + added)
    return { ...known, rows, total, hasMovedUp: known.hasMovedUp || added < 0 }
  }

  /** The old rows behind the new ones; nothing where some are gone that should be among these, before the last of them. */
  function findRest(old: readonly T[], fresh: readonly T[]): readonly T[] | undefined {
    const keys = fresh.map(keyFor)
    const held = new Set(keys)
    const isGone = (row: T) => !held.has(keyFor(row))
    const end = old.findIndex((row) => keyFor(row) === keys.at(-1))
    return old.slice(0, end < 0 ? undefined : end).some(isGone) ? undefined : old.filter(isGone)
  }

  /**
   * The list with the pages that have come; nothing while one more is needed. `before` is the list as it was when they
   * were asked for: they may not know of `changes` since then.
   */
  function takePages(
    before: PagedRows<T, Q>,
    plan: Plan<Q>,
    pages: readonly ListPage<T>[],
    changes: readonly Change<T>[],
  ): PagedRows<T, Q> | undefined {
    const { hasMore = true, total } = pages.at(-1) ?? {}
    const found = pages.flatMap(({ items }) => items)
    const now = changes.reduce(applyChange, { ...before, hasMovedUp: false })
    const fresh = changes.reduce(applyChange, { ...now, rows: unite(found), total })

    const rest = plan.replaces === 'first' ? findRest(now.rows, fresh.rows) : []

    // where rows are missing, all pages that were there come anew
    const fewest = rest ? plan.pages : (before.next?.page ?? 1)
    const listed = new Set(plan.replaces === 'none' ? before.rows.map(keyOf) : []).add('')
    const isVain = found.every((row) => listed.has(keyOf(row)))
    if (hasMore && (pages.length < fewest || (isVain && !repeatThemselves(pages)))) return

    // further down some may be gone as well
    if (hasMore && rest?.length) return { ...fresh, rows: [...fresh.rows, ...rest], hasMovedUp: true }
    const rows = plan.replaces === 'none' ? unite([...now.rows, ...fresh.rows]) : fresh.rows
    return { ...fresh, rows, hasMore: hasMore && !isVain, next: placeAfter(pages, plan.from) }
  }

  return { applyChange, takePages }
}
