import { type KeyboardEvent, type RefObject, useLayoutEffect, useMemo, useRef } from 'react'
import { keepLine, type Layout, type Place, TOP } from './readerPlace'

/** At most so far from the end, the reader counts as reading the newest message. */
const NEAR_END = 24

/** If something opens or closes within this time after a tap, the tap was the reason. */
const TAP_LASTS = 1000

/** The distance from the start at which older rows are requested. */
const NEAR_START = 180

interface ReaderPlaceOptions {
  /**
   * A DOM event in the list. Its target then keeps its place on the screen, even if something opens or closes in it.
   */
  readonly stayOn?: string
  /** Called with the distance from the visible part to the end. */
  readonly onMove?: (below: number) => void
  readonly onNearStart?: () => void
  /** Called with the visible part, as two heights above the end of all rows, and with the layout of the drawn rows. */
  readonly onLook: (low: number, high: number, places: ReadonlyMap<string, Place>) => void
}

/**
 * Keeps the reader's place in a list that grows at its end. The list scrolls from the end: readers at the end stay
 * there, and nothing moves when the keyboard opens or older rows are added. If something changes below a reader who is
 * further up, `keepLine` calculates where their line belongs.
 */
export function useReaderPlace(
  box: RefObject<HTMLElement | null>,
  /** The whole scrolling content. */
  content: RefObject<HTMLElement | null>,
  /** The part with the rows, each with its id in `data-row`. */
  list: RefObject<HTMLElement | null>,
  options: ReaderPlaceOptions,
) {
  const latest = useRef(options)
  latest.current = options

  const reader = useMemo(() => {
    /** The reader is at the end, and the list follows new rows. */
    let isAtEnd = true
    /**
     * The height below the visible part, with fractions. Browsers round `scrollTop`, so lines would slowly move away.
     */
    let below = 0
    /** The layout when the place was last corrected. */
    let layout: Layout = { width: 0, height: 0, foot: 0, rows: new Map() }
    /** Rows were added or removed since then. */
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
      // if readers scroll up only a little, a growing reply must not pull them back
      if (below > before && below >= 2) isAtEnd = false
      else if (below < NEAR_END) isAtEnd = true
    }
    /**
     * Whether the browser has moved the reader because the list was too short, perhaps only for a moment: inside a size
     * container Safari lays out the old rows before it adds the new ones.
     */
    const isThrownDown = ({ scrollTop, scrollHeight, clientHeight }: HTMLElement) =>
      -scrollTop < below && (isDrawn || scrollHeight - clientHeight + scrollTop < 2)

    /** Called between layout and painting, when measuring costs nothing. */
    const onResize = () => {
      const [room, now] = [box.current, look()]
      if (!room || !now) return
      // after scrolling by a script, the scroll event comes only later
      if (!isThrownDown(room)) follow(room)
      const before = below
      below = isAtEnd ? 0 : keepLine(below, layout, now)
      layout = now
      isDrawn = false
      if (Math.abs(room.scrollTop + below) > 0.5) room.scrollTop = -below
      // the list can't be scrolled that far
      if (Math.abs(room.scrollTop + below) >= 1) below = -room.scrollTop
      // everything below was removed
      if (before >= 1 && room.scrollTop === 0) isAtEnd = true
      tell(room)
    }
    const scrollToNewest = () => {
      isAtEnd = true
      if (box.current) box.current.scrollTop = 0
    }
    return {
      /** The browser's own smooth scrolling would stop as soon as other rows are drawn. */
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
        // changes from before the tap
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

  // If the reader opens a block in a card, the list must not follow its end, because that would move the card away.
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
    // hidden elements have no edge
    const edge = tapped instanceof Element && row.contains(tapped) ? tapped.getClientRects()[0] : undefined
    rows.set(row.dataset.row ?? TOP, { above: end - top, height, tapped: edge && end - edge.top })
  }
  const foot = content.getBoundingClientRect().bottom - end
  return { width: room.clientWidth, height: room.clientHeight, foot, rows }
}
