import { type MouseEvent, useRef } from 'react'

/** Whoever taps twice does it within this time and distance; nobody finds a new target as fast in the same place. */
const DOUBLE_TAP_MS = 300
const DOUBLE_TAP_PIXELS = 40

/**
 * The second of two quick taps isn't meant for what the first one brought up: a page that opened, or whatever lay under
 * a sheet that closed. `top` names the page or overlay on top.
 */
export function useSecondTapGuard(top: string | undefined) {
  const first = useRef({ at: Number.NEGATIVE_INFINITY, x: 0, y: 0, top })
  const guard = (event: MouseEvent) => {
    const { at, x, y, top: tapped } = first.current
    const isSecond =
      event.timeStamp - at < DOUBLE_TAP_MS && Math.hypot(event.clientX - x, event.clientY - y) < DOUBLE_TAP_PIXELS
    if (isSecond && tapped !== top) {
      // also keeps a text field from taking the focus
      event.preventDefault()
      event.stopPropagation()
    } else if (event.type === 'click') first.current = { at: event.timeStamp, x: event.clientX, y: event.clientY, top }
  }
  return { onMouseDownCapture: guard, onClickCapture: guard }
}
