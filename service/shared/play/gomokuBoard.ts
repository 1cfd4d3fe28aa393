const LINES = 15
const WAYS = [
  [0, 1],
  [1, 0],
  [1, 1],
  [1, -1],
] as const

/** Cells in rows from the top left: 0 is empty, 1 a black stone, 2 a white one. */
export type Board = number[]
type Cell = readonly [row: number, column: number]

export const emptyBoard = (): Board => Array<number>(LINES ** 2).fill(0)
export const isOnBoard = ([row, column]: Cell) => [row, column].every((line) => line >= 0 && line < LINES)
export const indexOf = ([row, column]: Cell) => row * LINES + column
const cellOf = (index: number): Cell => [Math.floor(index / LINES), index % LINES]

/** The stones of one color that lie in a row with this cell, which counts as one of them. */
function rowThrough(board: Board, cell: Cell, stone: number, [down, right]: readonly [number, number]): Cell[] {
  const walk = (sign: number) => {
    const found: Cell[] = []
    for (let step = 1; ; step++) {
      const next: Cell = [cell[0] + sign * step * down, cell[1] + sign * step * right]
      if (!isOnBoard(next) || board[indexOf(next)] !== stone) return found
      found.push(next)
    }
  }
  return [...walk(-1).reverse(), cell, ...walk(1)]
}

/** Returns five stones in a row, including the newest one, or an empty list. */
export function findFive(board: Board, cell: Cell): Cell[] {
  const stone = board[indexOf(cell)] ?? 0
  const row = WAYS.map((way) => rowThrough(board, cell, stone, way)).find(({ length }) => length >= 5) ?? []
  return row.slice(0, 5)
}

/** Chooses a cell that lengthens its own rows or blocks the opponent's. It doesn't think ahead, so people can win. */
export function chooseCell(board: Board, stone: number): Cell {
  const worth = (cell: Cell) => {
    const longest = (color: number) => Math.max(...WAYS.map((way) => rowThrough(board, cell, color, way).length))
    const fromMiddle = Math.abs(cell[0] - 7) + Math.abs(cell[1] - 7)
    return 10 ** longest(stone) * 1.5 + 10 ** longest(3 - stone) - fromMiddle
  }
  const free = board.flatMap((taken, index) => (taken === 0 ? [cellOf(index)] : []))
  return free.reduce((best, cell) => (worth(cell) > worth(best) ? cell : best))
}
