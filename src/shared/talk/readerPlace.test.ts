import { expect, test } from 'vitest'
import { keepLine, type Layout, type Place, TOP } from './readerPlace'

/**
 * The layout of rows with these heights, from top to bottom. `line` says how far below the top of "old" the reader has
 * tapped.
 */
function layOut(heights: Record<string, number>, { width = 390, line = Number.NaN } = {}): Layout {
  const rows = new Map<string, Place>()
  let above = Object.values(heights).reduce((sum, height) => sum + height, 0)
  for (const [id, height] of Object.entries(heights)) {
    rows.set(id, { above, height, tapped: id === 'old' && line >= 0 ? above - line : undefined })
    above -= height
  }
  return { width, height: 100, foot: 0, rows }
}

// with 50 pixels below the visible part, its edges are in "old" and "new"
const before = { [TOP]: 100, old: 100, mid: 20, new: 100 }

test.each<[what: string, below: number, now: Layout]>([
  ['the part above the rows grows', 50, layOut({ ...before, [TOP]: 900 })],
  ['a new row is added', 80, layOut({ ...before, newest: 30 })],
  ['the first visible row grows', 70, layOut({ ...before, old: 120 })],
  ['the first visible row shrinks', 50, layOut({ ...before, old: 80 })],
  ['the first visible row is removed', 80, layOut({ [TOP]: 100, mid: 20, new: 130 })],
  ['something is added below the rows', 70, { ...layOut(before), foot: 20 }],
  ['the phone is rotated', 25, layOut({ [TOP]: 50, old: 50, mid: 10, new: 50 }, { width: 800 })],
])('the visible line stays in place when %s', (_, below, now) => expect(keepLine(50, layOut(before), now)).toBe(below))

test('a tapped line stays in place when a block below it closes, unless the user has scrolled on', () => {
  const open = layOut(before, { line: 30 })
  const closed = layOut({ ...before, old: 40 }, { line: 30 })
  expect(keepLine(90, open, closed)).toBe(30)
  expect(keepLine(0, open, closed)).toBe(0)
})
