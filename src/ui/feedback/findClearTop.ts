/** How much it would hurt to have a message over it. */
export const HINDRANCE = { none: 0, words: 1, control: 2, inUse: 3 } as const

const STEP = 8
const MARGIN = 8

/**
 * Where a message of this height stands: at its own place or as little above it as it must to hide neither words nor
 * buttons that can't be scrolled away. Where there is no such place it may hide words, and at last all but what is in use.
 */
export function findClearTop(own: number, height: number, hindranceAt: (y: number) => number): number {
  for (const limit of [HINDRANCE.words, HINDRANCE.control, HINDRANCE.inUse]) {
    let free = own + height + MARGIN
    for (let y = free; y >= MARGIN; y -= STEP) {
      if (hindranceAt(y) >= limit) free = y - 1
      else if (free - y >= height + 2 * MARGIN - STEP) return Math.min(own, free - MARGIN - height)
    }
  }
  return own
}
