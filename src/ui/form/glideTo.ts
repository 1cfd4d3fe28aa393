import { prefersReducedMotion } from '@/ui/motion'

type Axis = 'scrollTop' | 'scrollLeft'

/** Scrolls smoothly to an offset. Resolves when all its scroll events have been sent. A touch of the user stops it. */
export function glideTo(element: HTMLElement, axis: Axis, target: number, duration: number): Promise<void> {
  const room =
    axis === 'scrollTop' ? element.scrollHeight - element.clientHeight : element.scrollWidth - element.clientWidth
  const from = element[axis]
  const to = Math.min(Math.max(0, room), Math.max(0, target))
  return new Promise((resolve) => {
    const stop = new AbortController()
    const end = () => {
      stop.abort()
      // the last scroll event comes with the next frame, before its callbacks
      requestAnimationFrame(() => resolve())
    }
    element.addEventListener('touchstart', end, { signal: stop.signal, passive: true })
    element.addEventListener('wheel', end, { signal: stop.signal, passive: true })
    const start = performance.now()
    const step = (now: number) => {
      if (stop.signal.aborted) return
      const part = prefersReducedMotion() ? 1 : Math.min(1, Math.max(0, now - start) / duration)
      element[axis] = from + (to - from) * (1 - (1 - part) ** 3)
      if (part < 1) requestAnimationFrame(step)
      else end()
    }
    requestAnimationFrame(step)
  })
}
