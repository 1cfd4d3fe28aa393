import { type MouseEvent, type PointerEvent, useLayoutEffect, useRef } from 'react'

/** Whoever taps twice does it within this time and distance; nobody finds a new target as fast in the same place. */
const DOUBLE_TAP_MS = 300
const DOUBLE_TAP_PIXELS = 40
/** A busy phone shows what the first tap did this much later. */
const LONGEST_CHANGE_MS = 1_000

const LONG_AGO = Number.NEGATIVE_INFINITY

/**
 * Keeps taps from what they weren't meant for. `top` names the page or overlay on top; `isChanging` tells that one is
 * still coming or going.
 *
 * A busy phone hands a click over late, to whatever is there by then. So where the finger came down tells what was
 * meant: not a page that has come since, nor what lay under a page on its way out (under its `data-shield`). And the
 * second of two quick taps isn't meant for what the first one brought up, or for what lay under a sheet that it closed.
 */
export function useSecondTapGuard(top: string | undefined, isChanging: boolean) {
  const first = useRef({ at: LONG_AGO, x: 0, y: 0, top })
  const press = useRef({ at: LONG_AGO, top, isLost: false })
  const changedAt = useRef(LONG_AGO)
  useLayoutEffect(() => {
    changedAt.current = isChanging ? Number.POSITIVE_INFINITY : performance.now()
  }, [isChanging])

  const notePress = ({ target, timeStamp }: PointerEvent) => {
    press.current = { at: timeStamp, top, isLost: target instanceof Element && target.hasAttribute('data-shield') }
  }
  const guard = (event: MouseEvent) => {
    // a click without a touch comes from the keyboard
    const pressed = event.detail > 0 ? press.current : { at: event.timeStamp, top, isLost: false }
    const { at, x, y, top: tapped } = first.current
    const isSecond =
      pressed.at - at < (pressed.at < changedAt.current ? LONGEST_CHANGE_MS : DOUBLE_TAP_MS) &&
      Math.hypot(event.clientX - x, event.clientY - y) < DOUBLE_TAP_PIXELS
    if (pressed.isLost || pressed.top !== top || (isSecond && tapped !== top)) {
      // also keeps a text field from taking the focus
      event.preventDefault()
      event.stopPropagation()
    } else if (event.type === 'click') first.current = { at: event.timeStamp, x: event.clientX, y: event.clientY, top }
  }
  return { onPointerDownCapture: notePress, onMouseDownCapture: guard, onClickCapture: guard }
}
