import { type MouseEvent, useRef } from 'react'

const QUICK = 300
const NEAR = 40

/**
 * Returns a click handler that calls `onDoubleTap` after two quick taps at the same place. Taps on controls don't
 * count, because users often tap them several times. On some phones, the browser's own double click only works with a
 * mouse.
 */
export function useDoubleTap(onDoubleTap: () => void) {
  const last = useRef({ time: Number.NEGATIVE_INFINITY, x: 0, y: 0 })
  return ({ target, timeStamp: time, clientX: x, clientY: y }: MouseEvent) => {
    const { current: before } = last
    const isControl =
      target instanceof Element && target.closest('button, a, input, textarea, [role=dialog], [data-panel]')
    const isSecond = time - before.time < QUICK && Math.hypot(x - before.x, y - before.y) < NEAR
    last.current = { time: isControl || isSecond ? Number.NEGATIVE_INFINITY : time, x, y }
    if (isSecond && !isControl) onDoubleTap()
  }
}
