import { type MouseEvent, type PointerEvent, useEffect, useMemo, useRef } from 'react'

export interface PressPoint {
  readonly x: number
  readonly y: number
}

const LONG = 450
/** A resting finger moves a little. */
const SLACK = 10

/**
 * Handlers for an element that reacts to a long press or a right click. The click at the end of a long press is
 * ignored.
 */
export function useLongPress(onLongPress: (point: PressPoint) => void) {
  const newest = useRef(onLongPress)
  newest.current = onLongPress
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  // a row that was removed, or whose page was covered, never gets the end of the press
  useEffect(() => () => clearTimeout(timer.current), [])
  return useMemo(() => {
    let start: PressPoint | undefined
    let isDone = false
    const stop = () => clearTimeout(timer.current)
    const fire = (point: PressPoint) => {
      stop()
      if (isDone) return
      isDone = true
      newest.current(point)
    }
    return {
      onPointerDown({ isPrimary, button, clientX: x, clientY: y }: PointerEvent) {
        stop()
        isDone = false
        if (!isPrimary || button !== 0) return
        start = { x, y }
        timer.current = setTimeout(() => fire({ x, y }), LONG)
      },
      onPointerMove({ clientX, clientY }: PointerEvent) {
        if (start && Math.hypot(clientX - start.x, clientY - start.y) > SLACK) stop()
      },
      onPointerUp: stop,
      // the browser has started to scroll
      onPointerCancel: stop,
      onPointerLeave: stop,
      onContextMenu(event: MouseEvent) {
        event.preventDefault()
        fire({ x: event.clientX, y: event.clientY })
      },
      onClickCapture(event: MouseEvent) {
        if (isDone) event.stopPropagation()
        isDone = false
      },
    }
  }, [])
}
