import { BOARD_LINES, cellAt } from './gomokuMatch'

/**
 * The margin and the distance between two lines, as parts of the board's width. Painting and taps use the same values.
 */
const RIM = 0.09
const STEP = (1 - 2 * RIM) / (BOARD_LINES - 1)
/**
 * A tap counts up to this distance from a crossing, as a part of `step`. In the middle of four crossings it is ignored.
 */
const REACH = 0.54

export interface BoardGrid {
  readonly rim: number
  readonly step: number
  pointOf(cell: number): { readonly x: number; readonly y: number }
}

export function gridOf(side: number): BoardGrid {
  const [rim, step] = [side * RIM, side * STEP]
  return {
    rim,
    step,
    pointOf: (cell) => ({
      x: rim + step * (cell % BOARD_LINES),
      y: rim + step * Math.floor(cell / BOARD_LINES),
    }),
  }
}

/** Returns the cell whose crossing was tapped, if any. */
export function findCell(x: number, y: number, side: number): number | undefined {
  const { rim, step, pointOf } = gridOf(side)
  const [column, row] = [Math.round((x - rim) / step), Math.round((y - rim) / step)]
  if ([column, row].some((line) => line < 0 || line >= BOARD_LINES)) return undefined
  const cell = cellAt(row, column)
  const point = pointOf(cell)
  return Math.hypot(x - point.x, y - point.y) <= REACH * step ? cell : undefined
}
