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
  /** Follows the end from now on: also a row that is in the list only a moment later will be seen. */
  scrollToNewest(): void
}

export interface TalkListProps<Row extends TalkRow> {
  /** Oldest first. */
  rows: readonly Row[]
  /** Draws a row; `before` is the older one above it. With `memo`, only rows that change are drawn anew. */
  children: (row: Row, before: Row | undefined, index: number) => ReactElement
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
  /** About how high a row is that was never drawn. */
  guessHeight?: (row: Row, before: Row | undefined) => number
  /** Places of rows that stay on the page when they are far away. */
  keepDrawn?: readonly number[]
  /** A DOM event inside the list after which its target stays where it is, whatever opens or closes in it. */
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

  // what fills the screen is painted before the rest is drawn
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
      // what came at the end since then is drawn too
      if (isEnoughAbove && isEnoughBelow && last - first < MANY_DRAWN) return
      const far = isOpening ? 0 : FAR
      setNear(findNear(low - far, high + far))
    },
  })
  useImperativeHandle(ref, () => ({ scrollToNewest: reader.scrollToNewest }), [reader])
  useEffect(() => afterPaint(() => setOpening(false)), [])
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is told of each change
  useLayoutEffect(reader.noteDrawing, [rows, first, last, reader])
  // rows that are as high as the room that was left for them change no height
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  useEffect(() => {
    if (!isOpening) reader.onResize()
  }, [isOpening, first, last, reader])

  const drawn = Array.from({ length: last - first }, (_, row) => first + row)
  const shown = [...new Set([...(isOpening ? [] : keepDrawn), ...drawn])].sort((one, other) => one - other)
  const leaveRoom = (from: number, to: number) => {
    // above the reader nothing depends on it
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
          {/* The room above and below always stands there, see `isThrownDown`. */}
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

/** A row that comes nearer than this is drawn, with all as far as that: few steps, none of them long. */
const [NEAR, FAR] = [300, 800]
/** More than ever lie so near. */
const MANY_DRAWN = 100

/** As high as the list is on a large phone. */
const SCREEN_HEIGHT = 650
const USUAL_HEIGHT = 130
const usualHeight = () => USUAL_HEIGHT
