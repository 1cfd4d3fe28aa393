import { useCallback, useRef, useState } from 'react'
import { easeOutCubic } from '@/ui/curves'
import { type Playing, playFor } from '@/ui/painters/clock'

/**
 * Pages side by side in a row that the finger scrolls. `position` is the page in view, with a fraction while the row
 * moves.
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
    // snapping would pull every step of the way back to a page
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

  /** A finger on the row takes over from a move that is under way. */
  const onPointerDown = useCallback(() => move.current?.stop(), [])

  /** Whether a page is on its way: its buttons are meant for the user only when it is there. */
  const isMoving = useCallback(() => move.current !== undefined, [])

  return { position, moveTo, isMoving, bind: { ref: row, onScroll, onPointerDown } }
}
