import { type KeyboardEvent, type RefObject, useLayoutEffect, useMemo, useRef } from 'react'
import { keepLine, type Layout, type Place, TOP } from './readerPlace'

/** Near enough to the end to be taken for "reading the newest message". */
const NEAR_END = 24

/** So long a tap counts as the reason why something opens or closes. */
const TAP_LASTS = 1000

/** From how far older rows are asked for. */
const NEAR_START = 180

interface ReaderPlaceOptions {
  /** A DOM event inside the list after which its target stays where it is, whatever opens or closes in it. */
  readonly stayOn?: string
  /** Told how far below the visible part the end lies. */
  readonly onMove?: (below: number) => void
  readonly onNearStart?: () => void
  /** Told which part is seen now, between two heights above the end of all rows, and where the drawn ones stand. */
  readonly onLook: (low: number, high: number, places: ReadonlyMap<string, Place>) => void
}

/**
 * For a list that grows at its end and is read from there. Its room scrolls from the end: whoever is there stays there,
 * and nothing moves when the keyboard takes room away or older rows come. Only what changes below somebody who reads
 * further up would move their lines: `keepLine` says where they belong then.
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
    /** The newest row is read, and the next one will be. */
    let isAtEnd = true
    /** What lies below the visible part. Rooms scroll by whole pixels: without the rest lines would creep away. */
    let below = 0
    /** As it was when the reader was last given their place. */
    let layout: Layout = { width: 0, height: 0, foot: 0, rows: new Map() }
    /** Rows have come or gone since then. */
    let isDrawn = false
    /** The last event of `stayOn`. */
    let tap: Event | undefined

    const look = () => {
      const isFresh = tap && performance.now() - tap.timeStamp < TAP_LASTS
      return measure(box.current, content.current, list.current, isFresh ? tap?.target : null)
    }
    const tell = ({ clientHeight, scrollHeight }: HTMLElement) => {
      const { onMove, onLook, onNearStart } = latest.current
      const low = below - layout.foot
      onMove?.(below)
      onLook(low, low + clientHeight, layout.rows)
      if (scrollHeight - clientHeight - below <= NEAR_START) onNearStart?.()
    }
    const follow = ({ scrollTop }: HTMLElement) => {
      const before = below
      if (Math.abs(scrollTop + before) < 1) return
      below = -scrollTop
      // Whoever moves up a little wants to read on there: a growing reply must not pull them back.
      if (below > before && below >= 2) isAtEnd = false
      else if (below < NEAR_END) isAtEnd = true
    }
    /**
     * The browser has moved the reader down because the list was too short for their place. It still is, or was so for a
     * moment: inside a size container Safari lays out the rows that have stayed before it makes the new ones.
     */
    const isThrownDown = ({ scrollTop, scrollHeight, clientHeight }: HTMLElement) =>
      -scrollTop < below && (isDrawn || scrollHeight - clientHeight + scrollTop < 2)

    /** Comes when all is laid out and nothing painted yet: looking costs nothing then. */
    const onResize = () => {
      const [room, now] = [box.current, look()]
      if (!room || !now) return
      // who has scrolled by a script is told only later
      if (!isThrownDown(room)) follow(room)
      const before = below
      below = isAtEnd ? 0 : keepLine(below, layout, now)
      layout = now
      isDrawn = false
      if (Math.abs(room.scrollTop + below) > 0.5) room.scrollTop = -below
      // an end of the list was in the way
      if (Math.abs(room.scrollTop + below) >= 1) below = -room.scrollTop
      // what was below has gone
      if (before >= 1 && room.scrollTop === 0) isAtEnd = true
      tell(room)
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
      noteDrawing() {
        isDrawn = true
      },
      onResize,
      stay(event: Event) {
        // what has changed before it is no work of the tap
        onResize()
        isAtEnd = false
        tap = event
        layout = look() ?? layout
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

type Part = HTMLElement | null

function measure(room: Part, content: Part, list: Part, tapped?: EventTarget | null): Layout | undefined {
  if (!room?.clientHeight || !content || !list) return undefined
  const end = list.getBoundingClientRect().bottom
  const rows = new Map<string, Place>()
  for (const row of content.querySelectorAll<HTMLElement>('[data-row]')) {
    const { top, height } = row.getBoundingClientRect()
    // what is hidden has no edge
    const edge = tapped instanceof Element && row.contains(tapped) ? tapped.getClientRects()[0] : undefined
    rows.set(row.dataset.row ?? TOP, { above: end - top, height, tapped: edge && end - edge.top })
  }
  const foot = content.getBoundingClientRect().bottom - end
  return { width: room.clientWidth, height: room.clientHeight, foot, rows }
}
