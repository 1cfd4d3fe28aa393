/** What a list that is loaded page by page shows; each list says what its page numbers mean. */
export interface PagedListState<T> {
  readonly items: readonly T[]
  readonly status: 'loading' | 'success' | 'error'
  readonly loadingMore: boolean
  readonly hasMore: boolean
  /** The page loaded last. */
  readonly page: number
  /** What went wrong last: with the status "success" only the next page failed. */
  readonly errorText: string | undefined
}

export const firstPagedList: PagedListState<never> = {
  items: [],
  status: 'loading',
  loadingMore: false,
  hasMore: true,
  page: 1,
  errorText: undefined,
}

/** A further page after the rows that are listed: what came again takes its old place, and nothing comes twice. */
export function mergeRows<T>(listed: readonly T[], further: readonly T[], keyOf: (row: T) => string): T[] {
  const newest = new Map(further.map((row) => [keyOf(row), row]))
  const merged = listed.map((row) => newest.get(keyOf(row)) ?? row)
  for (const row of listed) newest.delete(keyOf(row))
  return [...merged, ...newest.values()]
}

/** A key for each row: the service may send one id twice in a page. */
export function keysOf(ids: readonly string[]): string[] {
  const times = new Map<string, number>()
  return ids.map((id) => {
    const time = (times.get(id) ?? 0) + 1
    times.set(id, time)
    return `${id}:${time}`
  })
}
