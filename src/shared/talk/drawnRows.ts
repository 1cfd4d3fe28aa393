interface Row {
  readonly id: string
}

/** The rows that are drawn: from index `first` up to, but not including, `last`. */
export interface DrawnRows {
  readonly first: number
  readonly last: number
}

/** If more rows would have to be drawn at once, the list was probably loaded again. */
const MOST_DRAWN = 120

/**
 * If older rows are added above the oldest one, so many of them are drawn at once, because the user is looking there.
 */
const MOST_OLDER = 5

/** The rows between two heights above the end of the list, or the first row if the list isn't that high. */
export function findRows(count: number, heightOf: (index: number) => number, low: number, high: number): DrawnRows {
  let [first, last] = [count, count]
  for (let height = 0; first > 0 && height < high; first--) {
    height += heightOf(first - 1)
    if (height < low && first > 1) last = first - 1
  }
  return { first, last }
}

/** By how many positions the drawn rows have moved. Looks for the first one that wasn't deleted. */
function findShift({ first, last }: DrawnRows, before: readonly Row[], rows: readonly Row[]): number | undefined {
  for (let index = first; index < last; index++) {
    const id = before[index]?.id
    const now = rows[index]?.id === id ? index : rows.findIndex((row) => row.id === id)
    if (now >= 0) return now - index
  }
  return undefined
}

/** Finds the drawn rows again in a changed list, and adds new ones at its ends. Undefined if they are gone. */
export function followRows(drawn: DrawnRows, before: readonly Row[], rows: readonly Row[]): DrawnRows | undefined {
  const shift = findShift(drawn, before, rows)
  if (shift === undefined) return undefined
  const first = Math.max(0, drawn.first + shift - (drawn.first === 0 ? MOST_OLDER : 0))
  const last = drawn.last === before.length ? rows.length : Math.min(rows.length, drawn.last + shift)
  return last - first > MOST_DRAWN ? undefined : { first, last }
}
