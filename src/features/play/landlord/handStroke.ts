const CARD_WIDTH = 54

/**
 * Returns the index of the card under a finger. Only a strip at the left of each card is visible, except for the last.
 */
export function findCardAt(x: number, width: number, count: number): number | undefined {
  if (count === 0 || x < 0 || x > width) return undefined
  const step = count > 1 ? (width - CARD_WIDTH) / (count - 1) : 0
  return step <= 0 ? 0 : Math.min(count - 1, Math.floor(x / step))
}

/** A swipe over the hand toggles each card only once, even if the finger returns to it. */
export function createStroke(toggle: (place: number) => void) {
  const touched = new Set<number>()
  let last: number | undefined
  return {
    begin() {
      touched.clear()
      last = undefined
    },
    touch(place: number | undefined) {
      if (place === undefined) return
      // a fast swipe skips some cards, so toggle those in between as well
      const from = last ?? place
      const way = Math.sign(place - from) || 1
      for (let at = from; at !== place + way; at += way) {
        if (touched.has(at)) continue
        touched.add(at)
        toggle(at)
      }
      last = place
    },
  }
}
