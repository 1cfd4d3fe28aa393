import { type MouseEvent, type PointerEvent, useRef } from 'react'

/** Whoever taps twice does it within this time and distance; nobody finds a new target as fast in the same place. */
const DOUBLE_TAP_MS = 300
const DOUBLE_TAP_PIXELS = 40

/**
 * The second of two quick taps isn't meant for what the first one brought up: a page that opened, or whatever lay under
 * a sheet that closed. `top` names the page or overlay on top. And a touch that began on a page on its way out (on its
 * `data-shield`) means nothing: browsers hand its click over when the next page has been drawn, to what is there then.
 */
export function useSecondTapGuard(top: string | undefined) {
  const first = useRef({ at: Number.NEGATIVE_INFINITY, x: 0, y: 0, top })
  const beganOnShield = useRef(false)
  const notice = ({ target }: PointerEvent) => {
    beganOnShield.current = target instanceof Element && target.hasAttribute('data-shield')
  }
  const guard = (event: MouseEvent) => {
    const { at, x, y, top: tapped } = first.current
    const isSecond =
      event.timeStamp - at < DOUBLE_TAP_MS && Math.hypot(event.clientX - x, event.clientY - y) < DOUBLE_TAP_PIXELS
    // a click without a touch comes from the keyboard
    if ((isSecond && tapped !== top) || (beganOnShield.current && event.detail > 0)) {
      // also keeps a text field from taking the focus
      event.preventDefault()
      event.stopPropagation()
    } else if (event.type === 'click') first.current = { at: event.timeStamp, x: event.clientX, y: event.clientY, top }
  }
  return { onPointerDownCapture: notice, onMouseDownCapture: guard, onClickCapture: guard }
}
