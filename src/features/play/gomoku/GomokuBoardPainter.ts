/*
 * Paints a match in progress on a canvas, layer by layer: sheen, lines, star points, stones, the
 * translucent preview, the hint ring, the mark on the last stone and the winning line. Later
 * layers cover earlier ones, so the order of the calls matters. Sizes come from the grid step or
 * the width, with a lower limit for thin lines so that they stay visible on small boards. The grid
 * is computed from the width alone, so the canvas has to be square. The lit circle and the grid
 * lines are exported because the emblem and the replay board use them too.
 */
import { easeOutBack } from '@/ui/curves'
import { clamp, fillCircle, type Painter, TURN, withOpacity } from '@/ui/painters/painter'
import { paintSoftly } from '@/ui/painters/softPaint'
import { type BoardGrid, gridOf } from './boardGeometry'
import { BOARD_LINES, type Board, cellAt } from './gomokuMatch'

type Canvas = CanvasRenderingContext2D

export interface BoardInputs {
  readonly board: Board
  readonly lastCell?: number
  /** The selected cell, with a translucent stone. */
  readonly preview?: number
  /** The cell that a hint suggests. It has a ring, unless it is selected. */
  readonly hint?: number
  /**
   * With 1 the preview is black, and with another value it is white.
   */
  readonly userStone: number
  /** 0 to 1. The mark on the last stone becomes smaller when the user selects a cell. */
  readonly pulse: number
  /**
   * Cells in order along the line, since the stroke goes straight from the first to the last.
   * Fewer than two cells draw nothing.
   */
  readonly winLine: readonly number[]
  /** 0 to 1: how much of the winning line is drawn. */
  readonly winProgress: number
}

/**
 * The points mirror each other across the diagonal, so the order of the arguments of cellAt makes
 * no difference here.
 */
const STARS = [cellAt(3, 3), cellAt(3, 11), cellAt(7, 7), cellAt(11, 3), cellAt(11, 11)]
/**
 * The body colors go from the lit spot to the far edge.
 */
const STONES = {
  black: { body: ['#777A80', '#202126', '#050507'], rim: '#000000' },
  white: { body: ['#FFFFFF', '#F0EFEC', '#C9C8C3'], rim: '#8E8D88' },
} as const

/** Paints everything but the wood, which is an image behind the canvas. */
export const GomokuBoardPainter: Painter<BoardInputs> = (canvas, { width, height }, inputs) => {
  const { board, lastCell, preview, hint, userStone, pulse } = inputs
  const grid = gridOf(width)
  const { step, pointOf } = grid
  drawSheen(canvas, width, height)
  // The lower limit counts below a width of 320: 0.00225 × 320 = 0.72.
  strokeGrid(canvas, grid, width, { color: '#4E3827', opacity: 0.88, line: Math.max(0.72, 0.00225 * width) })
  canvas.strokeStyle = withOpacity('#3B281B', 0.92)
  canvas.lineWidth = Math.max(1.3, 0.004 * width)
  canvas.strokeRect(grid.rim, grid.rim, width - 2 * grid.rim, height - 2 * grid.rim)
  canvas.fillStyle = '#4A3221'
  for (const star of STARS) fillCircle(canvas, pointOf(star).x, pointOf(star).y, 0.105 * step)

  board.forEach((stone, cell) => {
    if (stone !== 0) drawStone(canvas, grid, cell, stone === 1)
  })
  // Once the chosen cell holds a stone, the preview is left out, so it can't tint the real stone.
  if (preview !== undefined && board[preview] === 0) drawStone(canvas, grid, preview, userStone === 1, 0.48)
  if (hint !== undefined && hint !== preview && board[hint] === 0) {
    const { x, y } = pointOf(hint)
    canvas.strokeStyle = '#2F7A57'
    canvas.lineWidth = Math.max(1.8, 0.1 * step)
    canvas.beginPath()
    canvas.arc(x, y, 0.38 * step, 0, TURN)
    canvas.stroke()
  }
  if (lastCell !== undefined) {
    const { x, y } = pointOf(lastCell)
    canvas.fillStyle = '#EA334B'
    // The radius goes from 0.097 of a step at pulse 0 down to 0.085 at pulse 1.
    fillCircle(canvas, x, y, step * (0.085 + 0.012 * (1 - pulse)))
    canvas.fillStyle = withOpacity('#FFFFFF', 0.76)
    fillCircle(canvas, x - 0.022 * step, y - 0.025 * step, 0.018 * step)
  }
  drawWinningLine(canvas, grid, inputs.winLine, inputs.winProgress)
}

type Stop = readonly [at: number, color: string]

function blend(gradient: CanvasGradient, stops: readonly Stop[]): CanvasGradient {
  for (const [at, color] of stops) gradient.addColorStop(at, color)
  return gradient
}

/** Fills a circle that seems to be lit from the upper left. */
export function fillLit(canvas: Canvas, x: number, y: number, radius: number, stops: readonly Stop[]) {
  // The light sits about 0.57 radius from the center, so the farthest edge is about 1.57 radius
  // away from it. The gradient ends at 2 radius, so the edge gets the color at about 0.79 and the
  // last stop is never fully reached.
  const [lightX, lightY] = [x - 0.35 * radius, y - 0.45 * radius]
  canvas.fillStyle = blend(canvas.createRadialGradient(lightX, lightY, 0, lightX, lightY, 2 * radius), stops)
  fillCircle(canvas, x, y, radius)
}

function drawSheen(canvas: Canvas, width: number, height: number) {
  canvas.fillStyle = blend(canvas.createLinearGradient(0, 0, width, height), [
    [0, withOpacity('#FFFFFF', 16 / 255)],
    [0.5, withOpacity('#FFFFFF', 0)],
    [1, withOpacity('#0E0702', 20 / 255)],
  ])
  canvas.fillRect(0, 0, width, height)
}

export function strokeGrid(
  canvas: Canvas,
  { rim, step }: BoardGrid,
  side: number,
  { color, opacity = 1, line }: { color: string; opacity?: number; line: number },
) {
  canvas.strokeStyle = withOpacity(color, opacity)
  canvas.lineWidth = line
  // All lines share one path and one stroke. With separate translucent strokes, each crossing
  // would be painted twice and look darker.
  canvas.beginPath()
  for (let at = 0; at < BOARD_LINES; at++) {
    // The same distance serves as x for a vertical line and as y for a horizontal one.
    const way = rim + step * at
    canvas.moveTo(way, rim)
    canvas.lineTo(way, side - rim)
    canvas.moveTo(rim, way)
    canvas.lineTo(side - rim, way)
  }
  canvas.stroke()
}

function drawStone(canvas: Canvas, { step, pointOf }: BoardGrid, cell: number, isBlack: boolean, opacity = 1) {
  const { x, y } = pointOf(cell)
  const radius = 0.41 * step
  const { body, rim } = isBlack ? STONES.black : STONES.white
  // The shadow comes first and a little lower, so that the body leaves just its bottom edge in
  // view. Its opacity is scaled like the rest, so a preview has a fainter shadow.
  canvas.fillStyle = withOpacity('#000000', 0.24 * opacity)
  fillCircle(canvas, x, y + 0.2 * radius, 1.02 * radius)
  const [light, middle, dark] = body
  fillLit(canvas, x, y, radius, [
    [0, withOpacity(light, opacity)],
    [0.52, withOpacity(middle, opacity)],
    [1, withOpacity(dark, opacity)],
  ])
  // No path is begun here: the rim strokes the path left by the calls above, so a path begun in
  // between would change what is outlined.
  canvas.strokeStyle = withOpacity(rim, 0.32 * opacity)
  canvas.lineWidth = Math.max(0.7, 0.06 * radius)
  canvas.stroke()
}

function drawWinningLine(canvas: Canvas, { step, pointOf }: BoardGrid, cells: readonly number[], progress: number) {
  const points = cells.map(pointOf)
  const [first, last] = [points[0], points.at(-1)]
  if (!first || !last || points.length < 2 || progress <= 0) return
  const part = clamp(progress, 0, 1)
  // At progress 0.5 the stroke ends halfway between the first and the last cell.
  const end = { x: first.x + (last.x - first.x) * part, y: first.y + (last.y - first.y) * part }
  const way = new Path2D()
  way.moveTo(first.x, first.y)
  way.lineTo(end.x, end.y)
  // The wide soft glow goes under the sharp line, which uses the same path.
  paintSoftly(canvas, {
    path: way,
    line: [0, 0, 1, 0],
    stops: [
      [0, '#FFC96B', 0.28],
      [1, '#FFC96B', 0.28],
    ],
    sigma: 0.22 * step,
    lineWidth: 0.42 * step,
  })

  // a horizontal gradient has no width on a vertical line
  const [left, right] = [Math.min(first.x, last.x), Math.max(first.x, last.x)]
  // The gradient spans the whole line and not just the part drawn so far, so the colors stay in
  // place while the line grows.
  canvas.strokeStyle =
    left === right
      ? '#FFCB68'
      : blend(canvas.createLinearGradient(left, 0, right, 0), [
          [0, '#FFFFFF'],
          [0.5, '#FFCB68'],
          [1, '#FF7B77'],
        ])
  canvas.lineCap = 'round'
  canvas.lineWidth = 0.15 * step
  canvas.stroke(way)

  canvas.strokeStyle = withOpacity('#FFF0C4', 0.5)
  canvas.lineWidth = Math.max(1.4, 0.06 * step)
  points.forEach(({ x, y }, at) => {
    const start = at / (points.length - 1)
    const size = clamp(easeOutBack(clamp((part - start) * points.length, 0, 1)), 0, 1.14)
    if (start > part || size === 0) return
    canvas.beginPath()
    canvas.arc(x, y, 0.46 * step * size, 0, TURN)
    canvas.stroke()
  })
}
