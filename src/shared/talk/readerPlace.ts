/** Marks what stands above the rows, among them. */
export const TOP = ''

/** A row as it was laid out: how far its upper edge lies above the end of all rows, and how high it is. */
export interface Place {
  readonly above: number
  readonly height: number
  /** What the reader has just tapped in it: how far the upper edge of that lies above the end. */
  readonly tapped?: number
}

export interface Layout {
  /** Of the room through which the list is seen. */
  readonly width: number
  readonly height: number
  /** What stands behind the rows. */
  readonly foot: number
  /** Those that are drawn, from the top. */
  readonly rows: ReadonlyMap<string, Place>
}

/** How much must lie below the visible part now for the line that is read to stay where it was on the screen. */
export function keepLine(below: number, before: Layout, now: Layout): number {
  const low = below - before.foot
  const way = now.width === before.width ? findPush(low + now.height, before, now) : findTurn(low, before, now)
  return below + way + now.foot - before.foot
}

/** How far the line has been pushed up. It is one of the first row in view, whose upper part ends at `high`. */
function findPush(high: number, before: Layout, now: Layout): number {
  for (const [id, row] of before.rows) {
    const same = now.rows.get(id)
    if (!same || row.above - row.height >= high) continue
    // what was tapped opens and closes below its upper edge
    if (row.tapped !== undefined && same.tapped !== undefined) return same.tapped - row.tapped
    // what is above the rows may change its height
    if (id === TOP) continue
    // else a row grows at its lower edge, and shrinks at its upper one
    return same.above - row.above + Math.max(0, row.height - same.height)
  }
  return 0
}

/** The same when the phone was turned and all lines are broken anew: it is the one at the lower edge. */
function findTurn(low: number, before: Layout, now: Layout): number {
  for (const [id, row] of before.rows) {
    const same = now.rows.get(id)
    const share = (row.above - low) / row.height
    if (same && share >= 0 && share < 1) return same.above - share * same.height - low
  }
  return 0
}
