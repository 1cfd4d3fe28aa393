import { useCallback, useRef, useState } from 'react'
import { easeOutCubic } from '@/ui/curves'
import { type Playing, playFor } from '@/ui/painters/clock'

/**
 * A horizontal row of pages that the user can swipe. `position` is the index of the visible page, with a fraction while
 * the row is moving.
 */
export function usePager() {
  const row = useRef<HTMLDivElement>(null)
  const move = useRef<Playing>(undefined)
  const [position, setPosition] = useState(0)

  const onScroll = useCallback(() => {
    if (row.current) setPosition(row.current.scrollLeft / row.current.clientWidth)
  }, [])

  const moveTo = useCallback((page: number) => {
    const element = row.current
    if (!element) return
    move.current?.stop()
    const from = element.scrollLeft
    const to = page * element.clientWidth
    // otherwise the browser would snap back to a page after each step
    element.style.scrollSnapType = 'none'
    move.current = playFor(560, (progress) => {
      element.scrollLeft = from + (to - from) * easeOutCubic(progress)
    })
    const own = move.current
    void own.finished.then(() => {
      element.style.removeProperty('scroll-snap-type')
      if (move.current === own) move.current = undefined
    })
  }, [])

  /** A touch stops the animation, so that the user can swipe. */
  const onPointerDown = useCallback(() => move.current?.stop(), [])

  /** Whether the row is moving to another page. The page's buttons should ignore taps until it has arrived. */
  const isMoving = useCallback(() => move.current !== undefined, [])

  return { position, moveTo, isMoving, bind: { ref: row, onScroll, onPointerDown } }
}
