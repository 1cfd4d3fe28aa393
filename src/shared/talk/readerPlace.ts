/** The id of what is shown above the rows. */
export const TOP = ''

/** The layout of a row: its height, and the distance from its upper edge to the end of all rows. */
export interface Place {
  readonly above: number
  readonly height: number
  /** If the reader has just tapped something in it: the distance from the upper edge of that to the end. */
  readonly tapped?: number
}

export interface Layout {
  /** The size of the scrolling element. */
  readonly width: number
  readonly height: number
  /** The height of what is shown below the rows. */
  readonly foot: number
  /** The drawn rows, from top to bottom. */
  readonly rows: ReadonlyMap<string, Place>
}

/**
 * How much must be below the visible part now, so that the line that is being read stays at its place on the screen.
 */
export function keepLine(below: number, before: Layout, now: Layout): number {
  const low = below - before.foot
  const way = now.width === before.width ? findPush(low + now.height, before, now) : findTurn(low, before, now)
  return below + way + now.foot - before.foot
}

/** How far the first visible row has moved up. `high` is the upper edge of the visible part. */
function findPush(high: number, before: Layout, now: Layout): number {
  for (const [id, row] of before.rows) {
    const same = now.rows.get(id)
    if (!same || row.above - row.height >= high) continue
    // a tapped block opens and closes below its upper edge
    if (row.tapped !== undefined && same.tapped !== undefined) return same.tapped - row.tapped
    // the content above the rows may change its height
    if (id === TOP) continue
    // other rows grow at their lower edge, and shrink at their upper one
    return same.above - row.above + Math.max(0, row.height - same.height)
  }
  return 0
}

/** The same after the phone was turned, which changes all line breaks: keeps the line at the lower edge. */
function findTurn(low: number, before: Layout, now: Layout): number {
  for (const [id, row] of before.rows) {
    const same = now.rows.get(id)
    const share = (row.above - low) / row.height
    if (same && share >= 0 && share < 1) return same.above - share * same.height - low
  }
  return 0
}
