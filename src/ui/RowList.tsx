import { Fragment, type ReactNode, type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { afterPaint } from '@/core/afterPaint'
import { useSteps } from './useSteps'

/** The state of a list when it was left, so that it looks the same when the user comes back. */
export interface RowsPlace {
  top: number
  /** heights of rows that were drawn before, by their key */
  readonly heights: Map<string, number>
}

interface RowListProps<Row> {
  rows: readonly Row[]
  keyOf: (row: Row) => string
  /** The height of most rows. A few may differ. */
  rowHeight: number
  /** The scrolling element. The list must be at its top. */
  scrollRef: RefObject<HTMLElement | null>
  place?: Pick<RowsPlace, 'top'> & Partial<RowsPlace>
  /** Draws a row as a single element. Use `memo`, so that only rows that change are drawn again. */
  children: (row: Row) => ReactNode
}

/**
 * A long list of similar rows, such as chats. It only draws rows near the visible area. The first rows are painted
 * before the next ones are drawn, and drawing never waits for measuring.
 */
export function RowList<Row>({ rows, keyOf, rowHeight, scrollRef, place, children }: RowListProps<Row>) {
  const [heights] = useState(() => place?.heights ?? new Map<string, number>())
  const heightOf = (row: Row) => heights.get(keyOf(row)) ?? rowHeight
  const [seen, setSeen] = useState(() => findFirstSeen(place?.top))
  const step = useSteps(STEPS)
  const most = step < STEPS ? step * ROWS_IN_STEP : rows.length

  const height = rows.reduce((sum, row) => sum + heightOf(row), 0)
  // if the list has become shorter, its end is visible
  const from = Math.min(seen.from, height - (seen.to - seen.from))
  let [first, above] = [0, 0]
  for (; first < rows.length; first++) {
    const next = above + heightOf(rows[first] as Row)
    if (next > from) break
    above = next
  }
  let [last, end] = [first, above]
  for (; last < Math.min(rows.length, first + most) && end < seen.to; last++) end += heightOf(rows[last] as Row)
  const drawn = rows.slice(first, last)

  const list = useRef<HTMLDivElement>(null)
  const keys = drawn.map(keyOf)
  const latest = useRef<readonly string[]>([])
  useLayoutEffect(() => {
    const before = keys.indexOf(latest.current[0] ?? '')
    latest.current = keys
    // Rows that come in above with another height than estimated would push the others away.
    let push = 0
    for (const [index, key] of keys.slice(0, Math.max(0, before)).entries())
      if (!heights.has(key)) push += heightAt(list.current, index) - rowHeight
    if (push !== 0 && scrollRef.current?.scrollTop) scrollRef.current.scrollTop += push
  })

  const view = useRef({ top: place?.top ?? 0, height: USUAL_ROOM })
  const read = useRef(rows)
  useLayoutEffect(() => {
    const before = read.current
    read.current = rows
    if (before === rows || view.current.top <= 0) return
    const shift = findShift(before, rows, { keyOf, heightOf, ...view.current })
    if (shift !== 0 && scrollRef.current) scrollRef.current.scrollTop += shift
  })

  const focused = useRef<EventTarget>(null)
  useLayoutEffect(() => {
    // The row with the focus is gone: focus the list, so that the keyboard still scrolls it.
    const room = scrollRef.current
    if (!room || !(focused.current instanceof Element) || focused.current.isConnected) return
    focused.current = null
    if (document.activeElement !== document.body) return
    room.tabIndex = -1
    room.focus({ preventScroll: true })
  })

  useEffect(() => {
    const room = scrollRef.current
    if (!room) return
    const look = () => {
      const { scrollTop, clientHeight } = room
      if (clientHeight === 0) return
      view.current = { top: scrollTop, height: clientHeight }
      for (const [index, key] of latest.current.entries()) heights.set(key, heightAt(list.current, index))
      const from = Math.floor(scrollTop / STEP) * STEP - NEAR
      const to = Math.ceil((scrollTop + clientHeight) / STEP) * STEP + NEAR
      setSeen((old) => (old.from === from && old.to === to ? old : { from, to }))
    }
    const follow = () => flushSync(look)
    const followFocus = ({ target }: FocusEvent) => {
      focused.current = target
    }
    room.addEventListener('focusin', followFocus)
    room.addEventListener('scroll', follow, { passive: true })
    // also fires at once
    const observer = new ResizeObserver(look)
    const stop = afterPaint(() => observer.observe(room))
    return () => {
      stop()
      observer.disconnect()
      room.removeEventListener('scroll', follow)
      room.removeEventListener('focusin', followFocus)
    }
  }, [scrollRef, heights])

  // Inside a size container Safari lays out the remaining rows before it adds the new ones, and the list would be too
  // short for a moment. `minHeight` keeps its height, so that users near the end don't lose their place.
  return (
    <div ref={list} style={{ overflowAnchor: 'none', minHeight: height }}>
      <div style={{ height: above }} />
      {drawn.map((row, index) => (
        <Fragment key={keys[index]}>{children(row)}</Fragment>
      ))}
      <div style={{ height: height - end }} />
    </div>
  )
}

/** A new list is drawn in steps. The last step draws all that is left. */
const [STEPS, ROWS_IN_STEP] = [5, 3]

/** Rows within this distance of the visible area are drawn. */
const NEAR = 300
/**
 * The list is only checked again after scrolling this far. It is less than a row's height, so that no row is missed.
 */
const STEP = 50

/** The height of the visible area on a large phone. Measuring it would cost an extra layout of the page. */
const USUAL_ROOM = 650

const findFirstSeen = (top = 0) => ({ from: top, to: top + USUAL_ROOM })

interface View<Row> {
  top: number
  height: number
  keyOf: (row: Row) => string
  heightOf: (row: Row) => number
}

/**
 * How far the visible rows have moved because others were added or removed above them. The row that moved least counts,
 * because some may have been reordered. Rows that disappeared from the visible area are ignored.
 */
function findShift<Row>(before: readonly Row[], rows: readonly Row[], { top, height, keyOf, heightOf }: View<Row>) {
  const tops = new Map<string, number>()
  let end = 0
  for (const row of rows) {
    tops.set(keyOf(row), end)
    end += heightOf(row)
  }
  let least = Number.POSITIVE_INFINITY
  let above = 0
  for (const row of before) {
    if (above >= top + height) break
    const next = above + heightOf(row)
    const shift = (tops.get(keyOf(row)) ?? above) - above
    if (next > top && Math.abs(shift) < Math.abs(least)) least = shift
    above = next
  }
  return Number.isFinite(least) ? least : 0
}

/** The first child is the space for the rows above. */
const heightAt = (list: HTMLElement | null, index: number) =>
  list?.children[index + 1]?.getBoundingClientRect().height ?? 0
