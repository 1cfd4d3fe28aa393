import { type MouseEvent, type PointerEvent, useLayoutEffect, useRef } from 'react'

/** The two taps of a double tap are within this time and distance, even slow ones. Nobody aims at a new target that fast. */
const DOUBLE_TAP_MS = 450
export const DOUBLE_TAP_PIXELS = 40
/** People tap "back" several times on purpose, about this fast, and even while a page is still closing. */
const REPEATED_TAP_MS = 220
/** On a busy phone it can take this long until the first tap has an effect. */
const LONGEST_CHANGE_MS = 1_000

const LONG_AGO = Number.NEGATIVE_INFINITY

const BACK = '返回'

/** When and where the finger last came down. */
export const lastPress = { at: LONG_AGO, x: 0, y: 0 }

const buttonOf = ({ target }: MouseEvent) => (target instanceof Element ? target.closest('button') : null)

/**
 * What a button of a page is called. "返回桌面" and the like also lead back. Undefined for other elements, and in dialogs:
 * two of them may have the same button at the same place, and users must see the second one before they answer it.
 */
function nameOf(button: Element | null) {
  if (!button || button.closest('[role=dialog]')) return undefined
  const name = button.ariaLabel || button.textContent || undefined
  return name?.startsWith(BACK) ? BACK : name
}

/**
 * Blocks taps that hit something else than the user meant. `top` is the key of the page or overlay on top, `depth` is
 * how many there are, and `isChanging` is true while one is opening or closing. A busy phone delivers clicks late, to
 * whatever is there by then. So what counts is what was on top when the finger came down, and a tap on the
 * `data-shield` of a closing page counts as nothing. The second tap of a double tap is blocked when the first one has
 * opened or closed something, or has removed its own button: in a list, the next one has then moved to its place.
 */
export function useSecondTapGuard(top: string | undefined, depth: number, isChanging: boolean) {
  const first = useRef({ at: LONG_AGO, x: 0, y: 0, top, depth, button: null as Element | null, name: nameOf(null) })
  const press = useRef({ at: LONG_AGO, top, isLost: false })
  const changedAt = useRef(LONG_AGO)
  useLayoutEffect(() => {
    changedAt.current = isChanging ? Number.POSITIVE_INFINITY : performance.now()
  }, [isChanging])

  const notePress = ({ target, timeStamp: at, clientX: x, clientY: y }: PointerEvent) => {
    Object.assign(lastPress, { at, x, y })
    press.current = { at, top, isLost: target instanceof Element && target.hasAttribute('data-shield') }
  }
  const guard = (event: MouseEvent) => {
    // a click without a pointer comes from the keyboard
    const pressed = event.detail > 0 ? press.current : { at: event.timeStamp, top, isLost: false }
    const { at, x, y, top: tapped, button, name } = first.current
    const isRepeated = depth < first.current.depth && name !== undefined && name === nameOf(buttonOf(event))
    const hasChanged = tapped !== top || button?.isConnected === false
    let doubleTap = pressed.at < changedAt.current ? LONGEST_CHANGE_MS : DOUBLE_TAP_MS
    if (isRepeated) doubleTap = REPEATED_TAP_MS
    const isSecond = pressed.at - at < doubleTap && Math.hypot(event.clientX - x, event.clientY - y) < DOUBLE_TAP_PIXELS
    if (pressed.isLost || pressed.top !== top || (isSecond && hasChanged)) {
      // also prevents a text field from getting the focus
      event.preventDefault()
      event.stopPropagation()
    } else if (event.type === 'click') {
      const { timeStamp: at, clientX: x, clientY: y } = event
      const button = buttonOf(event)
      first.current = { at, x, y, top, depth, button, name: nameOf(button) }
    }
  }
  /** Taps with typing in between are no double tap. */
  const forgetFirst = () => {
    first.current = { ...first.current, at: LONG_AGO }
  }
  return {
    onPointerDownCapture: notePress,
    onMouseDownCapture: guard,
    onClickCapture: guard,
    onInputCapture: forgetFirst,
  }
}
