/*
 * Paints the emblem at any size, from the rounded background up to the two stones. Every measure
 * is a share of the shorter side, and after the background is filled, the origin moves to the
 * center.
 */
import { fillCircle, type Painter, withOpacity } from '@/ui/painters/painter'
import { fillLit } from './GomokuBoardPainter'

/**
 * Offsets from the center line, in grid steps.
 */
const LINES = [-2, -1, 0, 1, 2]

/** The game's emblem: a round board with one stone of each color. */
export const GomokuIconPainter: Painter = (canvas, { width, height }) => {
  const side = Math.min(width, height)
  const radius = 0.44 * side
  canvas.fillStyle = '#3A2F23'
  canvas.beginPath()
  canvas.roundRect(0, 0, width, height, 0.25 * side)
  canvas.fill()
  // The background above is placed from the top left corner, so it has to be drawn before this
  // move.
  canvas.translate(width / 2, height / 2)
  canvas.fillStyle = '#DCBC8A'
  fillCircle(canvas, 0, 0, radius)
  canvas.strokeStyle = '#9C7B52'
  canvas.lineWidth = 0.018 * side
  canvas.beginPath()
  for (const line of LINES) {
    const way = 0.38 * radius * line
    canvas.moveTo(-0.72 * radius, way)
    canvas.lineTo(0.72 * radius, way)
    canvas.moveTo(way, -0.72 * radius)
    canvas.lineTo(way, 0.72 * radius)
  }
  canvas.stroke()
  canvas.fillStyle = '#9C7B52'
  fillCircle(canvas, 0, 0, 0.08 * radius)
  // For a side of 100, the board radius is 44 and this stone has a radius of 9.68, with its center
  // 14.96 left of the middle and 10.56 above it.
  drawStone(canvas, -0.34 * radius, -0.24 * radius, 0.22 * radius, ['#5A5048', '#15110E'])
  drawStone(canvas, 0.28 * radius, 0.29 * radius, 0.22 * radius, ['#FFFFFF', '#E5D8C9'])
}

function drawStone(
  canvas: CanvasRenderingContext2D,
  x: number,
  y: number,
  radius: number,
  [light, dark]: readonly [string, string],
) {
  canvas.fillStyle = withOpacity('#000000', 0.18)
  fillCircle(canvas, x, y + 0.13 * radius, radius)
  fillLit(canvas, x, y, radius, [
    [0, light],
    [1, dark],
  ])
}
