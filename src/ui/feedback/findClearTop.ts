/** How bad it would be if a message covered an element. */
export const HINDRANCE = { none: 0, words: 1, control: 2, inUse: 3 } as const

const STEP = 8
const MARGIN = 8

/**
 * The position of a message with this height: its usual place, or as little above it as possible to cover neither text
 * nor buttons that can't be scrolled away. If there is no such place it may cover text, and finally everything except
 * what is in use.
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
