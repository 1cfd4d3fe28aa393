import {
  Fragment,
  type HTMLAttributes,
  type ReactElement,
  type ReactNode,
  type Ref,
  type RefObject,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { flushSync } from 'react-dom'
import { afterPaint } from '@/core/afterPaint'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { findRows, followRows } from './drawnRows'
import { TOP } from './readerPlace'
import styles from './TalkList.module.css'
import { useReaderPlace } from './useReaderPlace'

interface TalkRow {
  readonly id: string
}

export interface TalkListHandle {
  /** Scrolls to the end and follows new rows from now on. */
  scrollToNewest(): void
}

export interface TalkListProps<Row extends TalkRow> {
  /** Oldest first. */
  rows: readonly Row[]
  /** Draws a row; `before` is the one above it. Use `memo`, so that only changed rows are rendered again. */
  children: (row: Row, before: Row | undefined, index: number) => ReactElement
  /** Its name for screen readers. */
  label: string
  /** Somebody is writing. */
  busy?: boolean
  /** Shown above the oldest row, for example `OlderRows`. */
  top?: ReactNode
  /** Shown below the newest row, for example who is writing. */
  end?: ReactNode
  /** A short conversation begins at the top, not above the input. */
  fromTop?: boolean
  /** Called when the reader is near the oldest row. */
  onNearStart?: () => void
  /** Called with the distance from the visible part to the end. */
  onMove?: (below: number) => void
  /** Called when the reader pulls down the oldest row. */
  onRefresh?: () => Promise<unknown>
  /** The approximate height of a row that was never drawn. */
  guessHeight?: (row: Row, before: Row | undefined) => number
  /** Indexes of rows that stay on the page even if they are far away. */
  keepDrawn?: readonly number[]
  /**
   * A DOM event in the list. Its target then keeps its place on the screen, even if something opens or closes in it.
   */
  stayOn?: string
  /** Further handlers of the scrolling element, such as `closeKeyboardOnDrag`. */
  area?: HTMLAttributes<HTMLDivElement>
  /** For padding beside and below the rows. What is above them belongs in `top`. */
  className?: string
  testId?: string
  scrollRef?: RefObject<HTMLDivElement | null>
  ref?: Ref<TalkListHandle>
}

/**
 * The messages of a conversation, which is read from its end. Only rows near the visible part are drawn. It follows new
 * messages while the reader is at the end, and else keeps their place. It fills a flex column, as `ScrollArea` does.
 */
export function TalkList<Row extends TalkRow>(props: TalkListProps<Row>) {
  const { rows, children, label, busy, top, end, fromTop, guessHeight = usualHeight, keepDrawn = [], area, ref } = props
  const { onNearStart, onMove, stayOn, scrollRef, onRefresh, className = '', testId } = props
  const own = useRef<HTMLDivElement>(null)
  const box = scrollRef ?? own
  const content = useRef<HTMLDivElement>(null)
  const list = useRef<HTMLDivElement>(null)

  const [heights] = useState(() => new Map<string, number>())
  const heightOf = (index: number) => {
    const row = rows[index] as Row
    return heights.get(row.id) ?? guessHeight(row, rows[index - 1])
  }
  const findNear = (low: number, high: number) => ({ rows, drawn: findRows(rows.length, heightOf, low, high) })
  const [near, setNear] = useState(() => findNear(0, SCREEN_HEIGHT))
  const { first, last } = followRows(near.drawn, near.rows, rows) ?? findNear(0, SCREEN_HEIGHT).drawn

  // the first screen is painted before the other rows are drawn
  const [isOpening, setOpening] = useState(true)
  const reader = useReaderPlace(box, content, list, {
    stayOn,
    onMove,
    onNearStart,
    onLook(low, high, places) {
      for (const [id, { height }] of places) heights.set(id, height)
      const highest = places.get(rows[first]?.id ?? TOP)
      const lowest = places.get(rows[last - 1]?.id ?? TOP)
      if (!highest || !lowest) return
      const isFar = (way: number) => way > (isOpening ? 0 : NEAR)
      const isEnoughAbove = first === 0 || isFar(highest.above - high)
      const isEnoughBelow = last === rows.length || isFar(low - lowest.above + lowest.height)
      // rows that were added at the end are drawn, too, so there may be too many
      if (isEnoughAbove && isEnoughBelow && last - first < MANY_DRAWN) return
      const far = isOpening ? 0 : FAR
      setNear(findNear(low - far, high + far))
    },
  })
  useImperativeHandle(ref, () => ({ scrollToNewest: reader.scrollToNewest }), [reader])
  useEffect(() => afterPaint(() => setOpening(false)), [])
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is told of each change
  useLayoutEffect(reader.noteDrawing, [rows, first, last, reader])
  const [highestId, lowestId] = [rows[first]?.id, rows[last - 1]?.id]
  // Needed if nothing is resized: the new rows are exactly as high as the space before them, or a sent message has got
  // another id, under which `onLook` would miss it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  useEffect(() => {
    if (!isOpening) reader.onResize()
  }, [isOpening, first, last, highestId, lowestId, reader])

  const drawn = Array.from({ length: last - first }, (_, row) => first + row)
  const shown = [...new Set([...(isOpening ? [] : keepDrawn), ...drawn])].sort((one, other) => one - other)
  const leaveRoom = (from: number, to: number) => {
    // far above the reader the exact height doesn't matter
    if (from === 0) return <div style={{ height: to * USUAL_HEIGHT }} />
    let height = 0
    for (let index = from; index < to; index++) height += heightOf(index)
    return <div style={{ height }} />
  }
  return (
    <ScrollArea
      fromEnd
      scrollRef={box}
      onRefresh={onRefresh}
      className={styles.area}
      testId={testId}
      area={{
        ...area,
        role: 'log',
        'aria-label': label,
        'aria-busy': busy,
        onScroll: () => flushSync(reader.onScroll),
        onKeyDown: reader.onKeyDown,
      }}
    >
      <div ref={content} className={`${styles.content} ${className}`} data-from-top={fromTop ? '' : undefined}>
        <div className={styles.top} data-row={TOP}>
          {top}
        </div>
        <div ref={list}>
          {/* the spaces above and below are always there, see `isThrownDown` */}
          {leaveRoom(0, shown[0] ?? rows.length)}
          {shown.map((index, order) => {
            const row = rows[index] as Row
            const line = children(row, rows[index - 1], index)
            const from = (shown[order - 1] ?? index) + 1
            return (
              <Fragment key={line.key ?? row.id}>
                {from < index && leaveRoom(from, index)}
                <div className={styles.row} data-row={row.id}>
                  {line}
                </div>
              </Fragment>
            )
          })}
          {leaveRoom((shown.at(-1) ?? rows.length) + 1, rows.length)}
        </div>
        {end}
      </div>
    </ScrollArea>
  )
}

/** If a row comes nearer than `NEAR`, all rows up to `FAR` are drawn: a few short steps. */
const [NEAR, FAR] = [300, 800]
/** More rows than this are never needed. */
const MANY_DRAWN = 100

/** The height of the list on a large phone. */
const SCREEN_HEIGHT = 650
const USUAL_HEIGHT = 130
const usualHeight = () => USUAL_HEIGHT
