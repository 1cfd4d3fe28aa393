const seen = { width: 0, height: 0 }

/**
 * How high the page is without a keyboard over it: a card must neither fold nor be drawn anew because somebody types.
 * The largest height at this width is the one.
 */
export function screenHeight(): number {
  const { clientWidth: width, clientHeight } = document.documentElement
  seen.height = width === seen.width ? Math.max(seen.height, clientHeight) : clientHeight
  seen.width = width
  return seen.height
}
