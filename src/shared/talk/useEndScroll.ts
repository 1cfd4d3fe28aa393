import { type RefObject, useLayoutEffect, useMemo, useRef, useState } from 'react'

/** Near enough to the end to be taken for "reading the newest message". */
const NEAR_END = 24

/** So long a tap that unfolds something counts as the reason why it grows. */
const TAP_LASTS = 1000

/** From how far older rows are asked for. */
const NEAR_START = 180

interface Following {
  /** The newest message stays in view while it grows. */
  isAtEnd: boolean
  top: number
  /** What lies below the visible part. */
  below: number
  height: number
}

interface EndScrollOptions {
  /** A DOM event inside the list after which the reader wants to stay where they are. */
  readonly stayOn?: string
  /** Told how far below the visible part the end lies. */
  readonly onMove?: (below: number) => void
  /** How high the part above the oldest row mostly is: a list that begins with the right height is drawn once less. */
  readonly usualTop?: number
}

/**
 * For a list that grows at its end and is read from there. It stays where the reader is: at its end while rows arrive
 * and grow there, and otherwise with the same line at the lower edge when the keyboard or the input takes room away.
 */
export function useEndScroll(
  box: RefObject<HTMLElement | null>,
  /** What stands above the oldest row. */
  top: RefObject<HTMLElement | null>,
  onNearStart: () => void,
  { stayOn = '', onMove, usualTop = 0 }: EndScrollOptions = {},
) {
  const [topHeight, setTopHeight] = useState(usualTop)
  const nearStart = useRef(onNearStart)
  nearStart.current = onNearStart
  const moved = useRef(onMove)
  moved.current = onMove
  const following = useRef<Following>({ isAtEnd: true, top: 0, below: 0, height: 0 })
  /** When the reader last asked to stay where they are. */
  const stayedAt = useRef(Number.NEGATIVE_INFINITY)

  const moves = useMemo(() => {
    const remember = (element: HTMLElement) => {
      const { scrollTop: top, scrollHeight, clientHeight: height } = element
      Object.assign(following.current, { top, height, below: scrollHeight - top - height })
      moved.current?.(following.current.below)
    }
    const place = () => {
      const element = box.current
      if (!element) return
      const { isAtEnd, height, below } = following.current
      const { scrollHeight, clientHeight } = element
      if (isAtEnd) element.scrollTop = scrollHeight
      else if (clientHeight !== height) element.scrollTop = scrollHeight - clientHeight - below
      remember(element)
    }
    let isPlacing = false
    return {
      onScroll() {
        const element = box.current
        if (!element) return
        const { top } = following.current
        remember(element)
        const now = following.current
        // Whoever moves up a little wants to read on there: a growing reply must not pull them back.
        if (now.below < 2) now.isAtEnd = true
        else if (now.top < top) now.isAtEnd = false
        else if (now.top > top && now.below < NEAR_END) now.isAtEnd = true
        if (now.top <= NEAR_START) nearStart.current()
      },
      /** Several sizes change at once, before a frame is painted: each look at the list would lay it out again. */
      onResize() {
        if (!following.current.isAtEnd) return place()
        if (isPlacing) return
        isPlacing = true
        queueMicrotask(() => {
          isPlacing = false
          place()
        })
      },
      place,
      scrollToNewest() {
        following.current.isAtEnd = true
        place()
      },
    }
  }, [box])

  // also when the page returns from under another one
  useLayoutEffect(moves.place, [])

  // Whoever opens a block in a card wants to read on there: a list that followed its end would pull the card away.
  useLayoutEffect(() => {
    const element = box.current
    const stay = () => {
      following.current.isAtEnd = false
      stayedAt.current = performance.now()
    }
    element?.addEventListener(stayOn, stay)
    return () => element?.removeEventListener(stayOn, stay)
  }, [box, stayOn])

  // What is above may change its height without moving what is read below it. Above a short talk there is also empty
  // room, which goes when the keyboard comes: the list would look for its rows where that was.
  useLayoutEffect(() => {
    const [element, above] = [box.current, top.current]
    if (!element || !above) return
    let height = above.offsetHeight
    setTopHeight(height)
    const follow = () => {
      const grown = above.offsetHeight - height
      if (grown === 0) return
      height += grown
      setTopHeight(height)
      if (following.current.isAtEnd) moves.place()
      else if (performance.now() - stayedAt.current > TAP_LASTS) element.scrollTop += grown
    }
    const observer = new ResizeObserver(follow)
    observer.observe(above)
    return () => observer.disconnect()
  }, [box, top, moves])
  return { ...moves, topHeight }
}
