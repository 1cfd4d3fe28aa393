/*
 * Paints a replay position in a flatter style than the live board: background, lines, flat stones
 * with a shadow, a ring on the last stone and the winning line on top. It shares the grid geometry
 * and the line drawing with the live board.
 */
import { fillCircle, type Painter, TURN, withOpacity } from '@/ui/painters/painter'
import { gridOf } from './boardGeometry'
import { strokeGrid } from './GomokuBoardPainter'
import type { Board } from './gomokuMatch'

interface ReplayBoardInputs {
  readonly board: Board
  readonly lastCell?: number
  /**
   * Expected in order from one end to the other. An empty list leaves the line out.
   */
  readonly winLine: readonly number[]
}

/** Paints one position of a finished match. It has its own background, because it is also shared as a picture. */
export const GomokuReplayBoardPainter: Painter<ReplayBoardInputs> = (canvas, { width, height }, inputs) => {
  const { board, lastCell, winLine } = inputs
  const grid = gridOf(width)
  const { step, pointOf } = grid
  canvas.fillStyle = '#DCBC8A'
  canvas.beginPath()
  canvas.roundRect(0, 0, width, height, 0.035 * Math.min(width, height))
  canvas.fill()
  strokeGrid(canvas, grid, width, { color: '#9C7B52', line: 0.9 })
  board.forEach((stone, cell) => {
    if (stone === 0) return
    const { x, y } = pointOf(cell)
    canvas.fillStyle = withOpacity('#000000', 56 / 255)
    // The shadow has the stone's size and lies 0.07 of a step lower, so a thin edge shows below
    // the stone.
    fillCircle(canvas, x, y + 0.07 * step, 0.41 * step)
    canvas.fillStyle = stone === 1 ? '#1B1611' : '#F6EEE1'
    fillCircle(canvas, x, y, 0.41 * step)
  })
  if (lastCell !== undefined) {
    const { x, y } = pointOf(lastCell)
    canvas.strokeStyle = '#D97757'
    canvas.lineWidth = 2
    canvas.beginPath()
    canvas.arc(x, y, 0.17 * step, 0, TURN)
    canvas.stroke()
  }
  const [first, last] = [winLine[0], winLine.at(-1)]
  // Cell 0 is valid, hence the comparison with undefined. This return ends the whole painter, so a
  // layer added below would be missing without a winning line.
  if (first === undefined || last === undefined || winLine.length < 2) return
  canvas.strokeStyle = withOpacity('#E8C88A', 0.85)
  canvas.lineWidth = 0.18 * step
  canvas.lineCap = 'round'
  canvas.beginPath()
  canvas.moveTo(pointOf(first).x, pointOf(first).y)
  canvas.lineTo(pointOf(last).x, pointOf(last).y)
  canvas.stroke()
}
