import { type KeyboardEvent, type RefObject, useLayoutEffect, useMemo, useRef } from 'react'

/** Near enough to the end to be taken for "reading the newest message". */
const NEAR_END = 24

/** So long a tap that unfolds something counts as the reason why it grows. */
const TAP_LASTS = 1000

/** From how far older rows are asked for. */
const NEAR_START = 180

/** Marks what stands above the rows, among them. */
export const TOP = ''

/** A row as it was last laid out: how far its upper edge lies above the end of all rows, and how high it is. */
interface Place {
  readonly above: number
  readonly height: number
}

interface ReaderPlaceOptions {
  /** A DOM event inside the list after which the reader wants to stay where they are. */
  readonly stayOn?: string
  /** Told how far below the visible part the end lies. */
  readonly onMove?: (below: number) => void
  readonly onNearStart?: () => void
  /** Told which part is seen now, between two heights above the end of all rows, and where the drawn ones stand. */
  readonly onLook: (low: number, high: number, places: ReadonlyMap<string, Place>) => void
}

/**
 * For a list that grows at its end and is read from there. Its room scrolls from the end: whoever is there stays there,
 * and nothing moves when the keyboard takes room away or older rows come. Only what grows below somebody who reads
 * further up would push their lines away.
 */
export function useReaderPlace(
  box: RefObject<HTMLElement | null>,
  /** All that scrolls. */
  content: RefObject<HTMLElement | null>,
  /** The part of it that holds the rows, each with its id in `data-row`. */
  list: RefObject<HTMLElement | null>,
  options: ReaderPlaceOptions,
) {
  const latest = useRef(options)
  latest.current = options

  const reader = useMemo(() => {
    let isAtEnd = true
    /** What lies below the visible part. */
    let below = 0
    /** What stands behind the rows. */
    let foot = 0
    /** A room scrolls by whole pixels: what is left of a push goes into the next one, or lines would creep away. */
    let rest = 0
    /** How wide the rows were when they were last looked at. */
    let width = 0
    let places: ReadonlyMap<string, Place> = new Map()
    /** Rows have come or gone since the list was last laid out. */
    let isDrawn = false
    /** When the reader last asked to stay where they are. */
    let stayedAt = Number.NEGATIVE_INFINITY

    const tell = ({ clientHeight, scrollHeight }: HTMLElement) => {
      const { onMove, onLook, onNearStart } = latest.current
      onMove?.(below)
      onLook(below - foot, below - foot + clientHeight, places)
      if (scrollHeight - clientHeight - below <= NEAR_START) onNearStart?.()
    }
    const follow = ({ scrollTop }: HTMLElement) => {
      const before = below
      below = -scrollTop
      if (below === before) return
      // Whoever moves up a little wants to read on there: a growing reply must not pull them back.
      if (below < 2) isAtEnd = true
      else if (below > before) isAtEnd = false
      else if (below < NEAR_END) isAtEnd = true
    }
    /** How far the row that is read first has been pushed up. */
    const findPush = (now: ReadonlyMap<string, Place>, edge: number) => {
      const isHeld = performance.now() - stayedAt < TAP_LASTS
      for (const [id, before] of places) {
        const place = now.get(id)
        // what is above the rows may change its height, unless the reader unfolds it
        if (!place || before.above - before.height >= edge || (id === TOP && !isHeld)) continue
        // a row grows downwards, and is folded upwards
        return place.above - before.above + Math.max(0, before.height - place.height)
      }
      return 0
    }
    /** The same for the line at the lower edge when the phone was turned and all lines are broken anew. */
    const findTurn = (now: ReadonlyMap<string, Place>, edge: number) => {
      for (const [id, before] of places) {
        const place = now.get(id)
        const share = (before.above - edge) / before.height
        if (place && share >= 0 && share < 1) return place.above - share * place.height - edge
      }
      return 0
    }

    const scrollToNewest = () => {
      isAtEnd = true
      if (box.current) box.current.scrollTop = 0
    }
    return {
      /** The browser would glide there, and stop half-way as soon as other rows are drawn. */
      onKeyDown(event: KeyboardEvent) {
        if (event.target instanceof Element && event.target.matches('input, textarea')) return
        if (event.key === 'End') scrollToNewest()
        else if (event.key === 'Home' && box.current) box.current.scrollTop = -box.current.scrollHeight
        else return
        event.preventDefault()
      },
      onScroll() {
        if (!box.current) return
        follow(box.current)
        tell(box.current)
      },
      /**
       * Inside a size container Safari lays out the rows that have stayed before it makes the new ones. Whoever reads
       * higher up than those reach is thrown down to them.
       */
      noteDrawing() {
        isDrawn = true
      },
      /** Comes when all is laid out and nothing painted yet: looking costs nothing then. */
      onResize() {
        const [element, all, rows] = [box.current, content.current, list.current]
        if (!element?.clientHeight || !all || !rows) return
        if (isDrawn && !isAtEnd && -element.scrollTop < below) element.scrollTop = -below
        isDrawn = false
        // who has scrolled by a script is told only later
        follow(element)
        const end = rows.getBoundingClientRect().bottom
        const now = new Map<string, Place>()
        for (const row of all.querySelectorAll<HTMLElement>('[data-row]')) {
          const { top, height } = row.getBoundingClientRect()
          now.set(row.dataset.row ?? TOP, { above: end - top, height })
        }
        const newFoot = all.getBoundingClientRect().bottom - end
        if (isAtEnd) element.scrollTop = 0
        else {
          const edge = below - foot
          const isTurned = element.clientWidth !== width
          rest += isTurned ? findTurn(now, edge) : findPush(now, edge + element.clientHeight)
          rest += newFoot - foot
          const { scrollTop } = element
          if (Math.abs(rest) > 0.1) element.scrollTop -= rest
          rest -= scrollTop - element.scrollTop
          // an end of the list was in the way
          if (Math.abs(rest) >= 1) rest = 0
          // what was below has gone
          if (below > 0 && element.scrollTop === 0) isAtEnd = true
        }
        below = -element.scrollTop
        foot = newFoot
        width = element.clientWidth
        places = now
        tell(element)
      },
      stay() {
        isAtEnd = false
        stayedAt = performance.now()
      },
      scrollToNewest,
    }
  }, [box, content, list])

  useLayoutEffect(() => {
    const observer = new ResizeObserver(reader.onResize)
    for (const { current } of [box, content]) if (current) observer.observe(current)
    return () => observer.disconnect()
  }, [box, content, reader])

  // Whoever opens a block in a card wants to read on there: a list that followed its end would pull the card away.
  const { stayOn = '' } = options
  useLayoutEffect(() => {
    const element = box.current
    element?.addEventListener(stayOn, reader.stay)
    return () => element?.removeEventListener(stayOn, reader.stay)
  }, [box, reader, stayOn])
  return reader
}
