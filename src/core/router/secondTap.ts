import { type MouseEvent, type PointerEvent, useLayoutEffect, useRef } from 'react'

/** The two taps of a double tap are within this time and distance. Nobody aims at a new target that fast. */
const DOUBLE_TAP_MS = 300
const DOUBLE_TAP_PIXELS = 40
/**
 * The same after something was closed. Users haven't asked for what is below, so a slow double tap is more likely than a
 * tap that is meant for it.
 */
const CLOSING_DOUBLE_TAP_MS = 500
/** On a busy phone it can take this long until the first tap has an effect. */
const LONGEST_CHANGE_MS = 1_000

const LONG_AGO = Number.NEGATIVE_INFINITY

const BACK = '返回'

/** What the tapped button is called; undefined for other elements. "返回桌面" and the like also lead back. */
function nameOfButton({ target }: MouseEvent) {
  const button = target instanceof Element ? target.closest('button') : null
  const name = button?.ariaLabel || button?.textContent || undefined
  return name?.startsWith(BACK) ? BACK : name
}

/**
 * Blocks taps that hit something else than the user meant. `top` is the key of the page or overlay on top, `depth` is
 * how many there are, and `isChanging` is true while one is opening or closing. A busy phone delivers clicks late, to
 * whatever is there by then. So what counts is what was on top when the finger came down, and a tap on the
 * `data-shield` of a closing page counts as nothing. The second tap of a double tap is blocked when the first one has
 * opened or closed something.
 */
export function useSecondTapGuard(top: string | undefined, depth: number, isChanging: boolean) {
  const first = useRef({ at: LONG_AGO, x: 0, y: 0, top, depth, button: undefined as string | undefined })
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
    const { at, x, y, top: tapped, button } = first.current
    // people tap "back" several times on purpose
    const isAgain = button !== undefined && button === nameOfButton(event)
    const doubleTap = depth < first.current.depth && !isAgain ? CLOSING_DOUBLE_TAP_MS : DOUBLE_TAP_MS
    const isSecond =
      pressed.at - at < (pressed.at < changedAt.current ? LONGEST_CHANGE_MS : doubleTap) &&
      Math.hypot(event.clientX - x, event.clientY - y) < DOUBLE_TAP_PIXELS
    if (pressed.isLost || pressed.top !== top || (isSecond && tapped !== top)) {
      // also prevents a text field from getting the focus
      event.preventDefault()
      event.stopPropagation()
    } else if (event.type === 'click') {
      const { timeStamp: at, clientX: x, clientY: y } = event
      first.current = { at, x, y, top, depth, button: nameOfButton(event) }
    }
  }
  return { onPointerDownCapture: notePress, onMouseDownCapture: guard, onClickCapture: guard }
}
