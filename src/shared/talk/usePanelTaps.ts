import { type MouseEvent, type PointerEvent, useLayoutEffect, useRef } from 'react'

/** The two taps of a slow double tap are within this time and distance. */
const SLOW_DOUBLE_TAP_MS = 500
const DOUBLE_TAP_PIXELS = 40

/**
 * For the element around a conversation whose panels open below the input. `panel` is the open one. Everything moves
 * when it opens or closes, so the second tap of a slow double tap would press another button, such as the one that
 * sends a suggestion which the first tap has chosen. That tap is ignored.
 */
export function usePanelTaps(panel: unknown) {
  const press = useRef({ at: 0, x: 0, y: 0 })
  const change = useRef({ panel, at: Number.NEGATIVE_INFINITY, cause: press.current })
  useLayoutEffect(() => {
    if (panel !== change.current.panel) change.current = { panel, at: performance.now(), cause: press.current }
  }, [panel])

  const notePress = ({ timeStamp: at, clientX: x, clientY: y }: PointerEvent) => {
    press.current = { at, x, y }
  }
  const ignoreSecond = (event: MouseEvent) => {
    const { at, x, y } = press.current
    const { at: changedAt, cause } = change.current
    const isSecond = press.current !== cause && at - changedAt < SLOW_DOUBLE_TAP_MS
    // a click without a pointer comes from the keyboard
    if (event.detail === 0 || !isSecond || Math.hypot(x - cause.x, y - cause.y) > DOUBLE_TAP_PIXELS) return
    // also prevents a text field from getting the focus
    event.preventDefault()
    event.stopPropagation()
  }
  return { onPointerDownCapture: notePress, onMouseDownCapture: ignoreSecond, onClickCapture: ignoreSecond }
}
