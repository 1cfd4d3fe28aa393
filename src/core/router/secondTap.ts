import { type MouseEvent, useRef } from 'react'

/** Whoever taps twice does it within this time; nobody finds a target on a new page as fast. */
const DOUBLE_TAP_MS = 280

/** The second of two quick taps isn't meant for the page that the first one opened. */
export function useSecondTapGuard(topPage: string | undefined) {
  const first = useRef({ at: Number.NEGATIVE_INFINITY, page: topPage })
  const guard = (event: MouseEvent) => {
    if (event.timeStamp - first.current.at < DOUBLE_TAP_MS && first.current.page !== topPage) {
      // also keeps a text field from taking the focus
      event.preventDefault()
      event.stopPropagation()
    } else if (event.type === 'click') first.current = { at: event.timeStamp, page: topPage }
  }
  return { onMouseDownCapture: guard, onClickCapture: guard }
}
