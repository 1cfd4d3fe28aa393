import { afterPaint } from '@/core/afterPaint'

/** How far the user must pull to refresh, and how far the spinner moves at most. */
export const PULL_TO_TRIGGER = 72
const FARTHEST = 110

/** A list that scrolls from its end has `scrollTop` 0 at the end. */
const isAtTop = (scroller: HTMLElement) =>
  scroller.scrollTop <= ('fromEnd' in scroller.dataset ? scroller.clientHeight - scroller.scrollHeight + 1 : 0)

/**
 * Detects pulling down at the top of a scrolling element. `pulled` gets the position of the spinner, `released` whether
 * the user has pulled far enough. Pulls that start further down, or sideways, scroll as usual.
 */
export function followPull(
  scroller: HTMLElement,
  pulled: (way: number) => void,
  released: (refreshes: boolean) => void,
): () => void {
  let start: { x: number; y: number } | undefined
  let way = 0
  let isTaken = false

  const onStart = (event: TouchEvent) => {
    // an element that scrolls from its end can reach its top without scrolling, when its height or content changes
    listenAtTop()
    const touch = event.touches[0]
    const isPull = event.touches.length === 1 && isAtTop(scroller)
    start = touch && isPull ? { x: touch.clientX, y: touch.clientY } : undefined
    way = 0
    isTaken = false
  }
  const onMove = (event: TouchEvent) => {
    const touch = event.touches[0]
    if (!start || !touch) return
    const down = touch.clientY - start.y
    if (!isTaken) {
      if (Math.abs(down) < 8 && Math.abs(touch.clientX - start.x) < 8) return
      if (down < Math.abs(touch.clientX - start.x) || !isAtTop(scroller) || !event.cancelable) {
        start = undefined
        return
      }
      isTaken = true
    }
    event.preventDefault()
    // the further it is pulled, the slower it follows
    way = FARTHEST * (1 - Math.exp(-Math.max(0, down) / FARTHEST))
    pulled(way)
  }
  const end = (event: TouchEvent) => {
    if (start && isTaken) released(event.type === 'touchend' && way >= PULL_TO_TRIGGER)
    start = undefined
  }
  /** Listeners that may prevent scrolling delay every scroll. So there is one only while a pull can begin. */
  let listening: AbortController | undefined
  const listenAtTop = () => {
    const canPull = isAtTop(scroller)
    if (canPull === Boolean(listening)) return
    listening?.abort()
    listening = canPull ? new AbortController() : undefined
    if (listening) scroller.addEventListener('touchmove', onMove, { signal: listening.signal, passive: false })
  }
  // reading the position at once would cause an extra layout of a page that is still being drawn
  const stopLook = afterPaint(listenAtTop)

  const stop = new AbortController()
  const { signal } = stop
  scroller.addEventListener('scroll', listenAtTop, { signal, passive: true })
  scroller.addEventListener('touchstart', onStart, { signal, passive: true })
  scroller.addEventListener('touchend', end, { signal })
  scroller.addEventListener('touchcancel', end, { signal })
  return () => {
    stopLook()
    stop.abort()
    listening?.abort()
  }
}
