interface Row {
  readonly id: string
}

/** Places of the rows that are drawn: from `first` up to, but not with, `last`. */
export interface DrawnRows {
  readonly first: number
  readonly last: number
}

/** More than this at once is a list that was loaded anew. */
const MOST_DRAWN = 120

/** Of older rows that come above the oldest one, so many are drawn at once: whoever waits for them looks there. */
const MOST_OLDER = 5

/** The rows between two heights above the end of a list, or its first one when that lies lower. */
export function findRows(count: number, heightOf: (index: number) => number, low: number, high: number): DrawnRows {
  let [first, last] = [count, count]
  for (let height = 0; first > 0 && height < high; first--) {
    height += heightOf(first - 1)
    if (height < low && first > 1) last = first - 1
  }
  return { first, last }
}

/** By how many places the first drawn row that is still there has moved: others may have been deleted. */
function findShift({ first, last }: DrawnRows, before: readonly Row[], rows: readonly Row[]): number | undefined {
  for (let index = first; index < last; index++) {
    const id = before[index]?.id
    const now = rows[index]?.id === id ? index : rows.findIndex((row) => row.id === id)
    if (now >= 0) return now - index
  }
  return undefined
}

/** The same rows in a list that has changed, with what came at its drawn ends; undefined when they have gone. */
export function followRows(drawn: DrawnRows, before: readonly Row[], rows: readonly Row[]): DrawnRows | undefined {
  const shift = findShift(drawn, before, rows)
  if (shift === undefined) return undefined
  const first = Math.max(0, drawn.first + shift - (drawn.first === 0 ? MOST_OLDER : 0))
  const last = drawn.last === before.length ? rows.length : Math.min(rows.length, drawn.last + shift)
  return last - first > MOST_DRAWN ? undefined : { first, last }
}
