import { type RefObject, useLayoutEffect } from 'react'

/**
 * Keeps an element as high as its parent has been at the current width, so that a picture doesn't shrink when the
 * keyboard opens.
 */
export function useSteadyHeight(element: RefObject<HTMLElement | null>) {
  useLayoutEffect(() => {
    const box = element.current
    const room = box?.parentElement
    if (!box || !room) return
    let [width, height] = [0, 0]
    const observer = new ResizeObserver(() => {
      const { offsetWidth, offsetHeight } = room
      height = offsetWidth === width ? Math.max(height, offsetHeight) : offsetHeight
      width = offsetWidth
      box.style.height = `${height}px`
    })
    observer.observe(room)
    return () => observer.disconnect()
  }, [element])
}
