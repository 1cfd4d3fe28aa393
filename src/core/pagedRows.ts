export interface ListPage<T> {
  readonly items: readonly T[]
  readonly hasMore: boolean
  /** How many rows there are in all, where the service says so. */
  readonly total?: number
  /** For lists whose next page is requested with a cursor instead of a number. */
  readonly cursor?: string
  /**
   * Keys of records that the answer had but the list doesn't show. A page that only has such records still counts as
   * new.
   */
  readonly leftOut?: readonly string[]
}

/** What identifies a page in a request. Pages count from 0. */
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
  /** The next page to request; undefined until the first page has arrived. */
  readonly next: Place<Q> | undefined
  /**
   * Rows were removed, so on the service the following ones have moved up, maybe into the last page that was loaded.
   */
  readonly hasMovedUp: boolean
}

export const NOTHING_KNOWN: PagedRows<never, never> = {
  rows: [],
  total: undefined,
  hasMore: false,
  next: undefined,
  hasMovedUp: false,
}

/** One load of the list. */
export interface Plan<Q> {
  readonly from: Place<Q>
  /** The least number of pages to load, if there are that many. */
  readonly pages: number
  /**
   * Which rows the new ones replace. With `first`, the rows behind the new ones stay, unless some rows have disappeared
   * from the part that was loaded again.
   */
  readonly replaces: 'none' | 'first' | 'all'
}

/** Returns new rows and doesn't modify the given ones. It may be applied to rows that already have the change. */
export type Change<T> = (rows: readonly T[]) => readonly T[]

/** After this many pages without new rows the list has ended, even if the service says that there is more. */
const MOST_VAIN_PAGES = 3

export function placeAfter<Q>(pages: readonly ListPage<unknown>[], from: Place<Q>): Place<Q> {
  const last = pages.at(-1)
  return last ? { ...from, page: from.page + pages.length, cursor: last.cursor } : from
}

/** Whether the last pages had no new records at all, not even among those that the list leaves out. */
function repeatThemselves(pages: readonly ListPage<unknown>[]): boolean {
  const countLeftOut = (some: typeof pages) => new Set(some.flatMap(({ leftOut = [] }) => leftOut)).size
  return pages.length >= MOST_VAIN_PAGES && countLeftOut(pages) === countLeftOut(pages.slice(0, -MOST_VAIN_PAGES))
}

/**
 * How the user's changes and the service's answers change a list. Rows with an empty key are never treated as
 * duplicates.
 */
export function rowRules<T, Q>(keyOf: (row: T) => string) {
  const keyFor = (row: T) => keyOf(row) || row
  /** Removes duplicates. The newer record takes the place of the older one. */
  const unite = (rows: readonly T[]) => [...new Map(rows.map((row) => [keyFor(row), row])).values()]

  function applyChange(known: PagedRows<T, Q>, change: Change<T>): PagedRows<T, Q> {
    const rows = unite(change(known.rows))
    const added = rows.length - known.rows.length
    const total = known.total === undefined ? undefined : Math.max(0, known.total + added)
    return { ...known, rows, total, hasMovedUp: known.hasMovedUp || added < 0 }
  }

  /** The old rows behind the new ones. Undefined when old rows have disappeared from the part that was loaded again. */
  function findRest(old: readonly T[], fresh: readonly T[]): readonly T[] | undefined {
    const keys = fresh.map(keyFor)
    const held = new Set(keys)
    const isGone = (row: T) => !held.has(keyFor(row))
    const end = old.findIndex((row) => keyFor(row) === keys.at(-1))
    return old.slice(0, end < 0 ? undefined : end).some(isGone) ? undefined : old.filter(isGone)
  }

  /**
   * The list after `pages` have arrived, or undefined when one more page is needed. `before` is the list when they were
   * requested, and `changes` were made since then, so the pages may not contain them.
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

    // where rows have disappeared, all pages loaded so far are loaded again
    const fewest = rest ? plan.pages : (before.next?.page ?? 1)
    const listed = new Set(plan.replaces === 'none' ? before.rows.map(keyOf) : []).add('')
    const isVain = found.every((row) => listed.has(keyOf(row)))
    if (hasMore && (pages.length < fewest || (isVain && !repeatThemselves(pages)))) return

    // rows may have disappeared further down, too
    if (hasMore && rest?.length) return { ...fresh, rows: [...fresh.rows, ...rest], hasMovedUp: true }
    const rows = plan.replaces === 'none' ? unite([...now.rows, ...fresh.rows]) : fresh.rows
    return { ...fresh, rows, hasMore: hasMore && !isVain, next: placeAfter(pages, plan.from) }
  }

  return { applyChange, takePages }
}
