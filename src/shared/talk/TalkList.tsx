import {
  type HTMLAttributes,
  type ReactElement,
  type ReactNode,
  type Ref,
  type RefObject,
  useCallback,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react'
import { Virtualizer } from 'virtua'
import { afterPaint } from '@/core/afterPaint'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { OLDER_HEIGHT } from './OlderRows'
import styles from './TalkList.module.css'
import { useEndScroll } from './useEndScroll'

interface TalkRow {
  readonly id: string
}

export interface TalkListHandle {
  /** Follows the end from now on: also a row that is in the list only a moment later will be seen. */
  scrollToNewest(): void
}

export interface TalkListProps<Row extends TalkRow> {
  /** Oldest first. */
  rows: readonly Row[]
  /** Draws a row; `before` is the older one above it. With `memo`, only rows that change are drawn anew. */
  children: (row: Row, before: Row | undefined, place: number) => ReactElement
  /** Its name for screen readers. */
  label: string
  /** Somebody is writing. */
  busy?: boolean
  /** Stands above the oldest row, such as `OlderRows`. */
  top?: ReactNode
  /** Stands below the newest row, such as who is writing. */
  end?: ReactNode
  /** A short talk begins at the top, and not above the input. */
  fromTop?: boolean
  /** The reader has come near the oldest row. */
  onNearStart?: () => void
  /** Told how far below the visible part the end lies. */
  onMove?: (below: number) => void
  /** Pulling down beyond the oldest row. */
  onRefresh?: () => Promise<unknown>
  /** About how high a row is: then the first ones are laid out once and not twice. */
  guessHeight?: (row: Row, before: Row | undefined) => number
  /** Places of rows that stay on the page when they are far away. */
  keepDrawn?: readonly number[]
  /** A DOM event inside the list after which the reader wants to stay where they are. */
  stayOn?: string
  /** What else the scrolling room answers to, such as `closeKeyboardOnDrag`. */
  area?: HTMLAttributes<HTMLDivElement>
  /** For the room beside and below the rows; what lies above them belongs into `top`. */
  className?: string
  testId?: string
  scrollRef?: RefObject<HTMLDivElement | null>
  ref?: Ref<TalkListHandle>
}

/**
 * What was said, read from its end. It draws only what is near, stays at its end while rows come and grow there, and in
 * its place while somebody reads above. It fills a flex column, as `ScrollArea` does.
 */
export function TalkList<Row extends TalkRow>(props: TalkListProps<Row>) {
  const { rows, children, label, busy, top, end, fromTop, guessHeight = usualHeight, keepDrawn, area, ref } = props
  const { onNearStart, onMove, stayOn, scrollRef, onRefresh, className = '', testId } = props
  const own = useRef<HTMLDivElement>(null)
  const box = scrollRef ?? own
  const above = useRef<HTMLDivElement>(null)
  const { topHeight, ...scroll } = useEndScroll(box, above, () => onNearStart?.(), {
    stayOn,
    onMove,
    usualTop: onNearStart ? OLDER_HEIGHT : 0,
  })
  const { onResize, scrollToNewest } = scroll
  useImperativeHandle(ref, () => ({ scrollToNewest }), [scrollToNewest])

  const isOpening = useOpening()
  const firstRows = isOpening ? countFirstRows(rows, guessHeight) : 0
  const [itemSize] = useState(() => Math.min(Math.max(Math.ceil(SCREEN_HEIGHT / firstRows), LEAST_USUAL), MOST_USUAL))
  return (
    <ScrollArea
      scrollRef={box}
      onRefresh={onRefresh}
      className={styles.area}
      testId={testId}
      area={{ ...area, role: 'log', 'aria-label': label, 'aria-busy': busy, onScroll: scroll.onScroll }}
    >
      <div className={`${styles.content} ${className}`} data-from-top={fromTop ? '' : undefined}>
        <div ref={above} className={styles.top}>
          {top}
        </div>
        <Virtualizer
          scrollRef={box}
          data={rows}
          startMargin={topHeight}
          shift={useShift(rows)}
          bufferSize={isOpening ? 0 : 300}
          itemSize={itemSize}
          keepMounted={isOpening ? lastPlaces(rows.length, firstRows) : keepDrawn}
          onResize={onResize}
        >
          {(row, place) => children(row, rows[place - 1], place)}
        </Virtualizer>
        {end && <End onResize={onResize}>{end}</End>}
      </div>
    </ScrollArea>
  )
}

/** The rows' list doesn't know of what stands behind it. */
function End({ children, onResize }: { children: ReactNode; onResize: () => void }) {
  const follow = useCallback(
    (element: HTMLDivElement) => {
      const observer = new ResizeObserver(onResize)
      observer.observe(element)
      return () => observer.disconnect()
    },
    [onResize],
  )
  return <div ref={follow}>{children}</div>
}

/** Whether this very update has put older rows in front: then what is read keeps its distance from the end. */
function useShift(rows: readonly TalkRow[]): boolean {
  const shown = useRef(rows)
  const shift = useMemo(() => {
    const first = shown.current[0]
    return first !== undefined && rows[0]?.id !== first.id && rows.some(({ id }) => id === first.id)
  }, [rows])
  useLayoutEffect(() => {
    shown.current = rows
  }, [rows])
  return shift
}

/**
 * Until the first rows have been seen they are named to the list: it knows them only after it has been laid out once
 * without them, which would be a second time for the whole page.
 */
function useOpening(): boolean {
  const [isOpening, setOpening] = useState(true)
  useEffect(() => afterPaint(() => setOpening(false)), [])
  return isOpening
}

/** As high as the list is on a large phone. */
const SCREEN_HEIGHT = 650
/** A row is hardly ever lower on average, and where rows are far lower than guessed a quick finger would see gaps. */
const [LEAST_USUAL, MOST_USUAL] = [130, 220]
const usualHeight = () => LEAST_USUAL

/** How many of the newest rows fill the screen. One too few is no harm: the list finds out before it is painted. */
function countFirstRows<Row>(rows: readonly Row[], guessHeight: (row: Row, before: Row | undefined) => number): number {
  let height = 0
  let place = rows.length
  while (place > 0 && height < SCREEN_HEIGHT) {
    place--
    height += guessHeight(rows[place] as Row, rows[place - 1])
  }
  return rows.length - place
}

const lastPlaces = (length: number, count: number) => Array.from({ length: count }, (_, row) => length - count + row)
