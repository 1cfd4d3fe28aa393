import { type MouseEvent, type PointerEvent, useLayoutEffect, useRef } from 'react'

/** The two taps of a double tap are within this time and distance. Nobody aims at a new target that fast. */
const DOUBLE_TAP_MS = 300
const DOUBLE_TAP_PIXELS = 40
/**
 * The same for a tap that closed a sheet or dialog: on the page below, there may be a button that pays or publishes.
 * After other taps this would be too long, because users tap "返回" repeatedly.
 */
const SLOW_DOUBLE_TAP_MS = 600
/** On a busy phone it can take this long until the first tap has an effect. */
const LONGEST_CHANGE_MS = 1_000

const LONG_AGO = Number.NEGATIVE_INFINITY

/**
 * Blocks taps that hit something else than the user meant. `top` is the key of the page or overlay on top, `isOverlay`
 * says which of these it is, and `isChanging` is true while one is opening or closing. A busy phone delivers clicks
 * late, to whatever is there by then. So what counts is what was on top when the finger came down, and a tap on the
 * `data-shield` of a closing page counts as nothing. The second tap of a double tap is blocked when the first one has
 * opened or closed something.
 */
export function useSecondTapGuard(top: string | undefined, isOverlay: boolean, isChanging: boolean) {
  const first = useRef({ at: LONG_AGO, x: 0, y: 0, top, isOverlay })
  const press = useRef({ at: LONG_AGO, top, isLost: false })
  const changedAt = useRef(LONG_AGO)
  useLayoutEffect(() => {
    changedAt.current = isChanging ? Number.POSITIVE_INFINITY : performance.now()
  }, [isChanging])

  const notePress = ({ target, timeStamp }: PointerEvent) => {
    press.current = { at: timeStamp, top, isLost: target instanceof Element && target.hasAttribute('data-shield') }
  }
  const guard = (event: MouseEvent) => {
    // a click without a pointer comes from the keyboard
    const pressed = event.detail > 0 ? press.current : { at: event.timeStamp, top, isLost: false }
    const { at, x, y, top: tapped } = first.current
    const longest = first.current.isOverlay && !isOverlay ? SLOW_DOUBLE_TAP_MS : DOUBLE_TAP_MS
    const isSecond =
      pressed.at - at < (pressed.at < changedAt.current ? LONGEST_CHANGE_MS : longest) &&
      Math.hypot(event.clientX - x, event.clientY - y) < DOUBLE_TAP_PIXELS
    if (pressed.isLost || pressed.top !== top || (isSecond && tapped !== top)) {
      // also prevents a text field from getting the focus
      event.preventDefault()
      event.stopPropagation()
    } else if (event.type === 'click')
      first.current = { at: event.timeStamp, x: event.clientX, y: event.clientY, top, isOverlay }
  }
  return { onPointerDownCapture: notePress, onMouseDownCapture: guard, onClickCapture: guard }
}
