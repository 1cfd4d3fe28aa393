import { type MouseEvent, useRef } from 'react'

const QUICK = 300
const NEAR = 40

/**
 * A click handler that answers two quick taps at one place. Taps on controls don't count: two of them are typing or
 * impatience. (The browser's own double click needs a mouse on some phones.)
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
