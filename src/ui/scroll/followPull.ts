import { afterPaint } from '@/core/afterPaint'

/** How far the finger must pull before letting go refreshes, and how far the ring follows it at most. */
export const PULL_TO_TRIGGER = 72
const FARTHEST = 110

/** One that scrolls from its end is at 0 there. */
const isAtTop = (scroller: HTMLElement) =>
  scroller.scrollTop <= ('fromEnd' in scroller.dataset ? scroller.clientHeight - scroller.scrollHeight + 1 : 0)

/**
 * Watches a scroller for a pull beyond its top. `pulled` gets how far the ring has come, `released` whether that was
 * enough. A pull that starts further down, or sideways, stays an ordinary scroll.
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
    // a room that scrolls from its end comes to its top without a scroll when it gets higher, or holds less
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
    // the further, the heavier
    way = FARTHEST * (1 - Math.exp(-Math.max(0, down) / FARTHEST))
    pulled(way)
  }
  const end = (event: TouchEvent) => {
    if (start && isTaken) released(event.type === 'touchend' && way >= PULL_TO_TRIGGER)
    start = undefined
  }
  /** A listener that may stop a scroll makes each of them wait for it: there is one only where a pull can begin. */
  let listening: AbortController | undefined
  const listenAtTop = () => {
    const canPull = isAtTop(scroller)
    if (canPull === Boolean(listening)) return
    listening?.abort()
    listening = canPull ? new AbortController() : undefined
    if (listening) scroller.addEventListener('touchmove', onMove, { signal: listening.signal, passive: false })
  }
  // to ask at once where it stands would lay out a page that is still being drawn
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
