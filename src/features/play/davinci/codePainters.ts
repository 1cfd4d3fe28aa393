/*
 * Paints the decoration of the tiles and the progress ring on a canvas.
 */
import { clamp, fillCircle, type Painter, TURN, withOpacity } from '@/ui/painters/painter'
import { AMBER, RED, TEAL } from './stageCards'

function drawLine(canvas: CanvasRenderingContext2D, x: number, y: number, endX: number, endY: number) {
  canvas.beginPath()
  canvas.moveTo(x, y)
  canvas.lineTo(endX, endY)
  canvas.stroke()
}

/** The pattern behind a tile's number. */
export const CodeTileFacePainter: Painter<{ readonly isWhite: boolean }> = (canvas, { width, height }, { isWhite }) => {
  const ink = withOpacity(isWhite ? '#101314' : TEAL, 0.09)
  canvas.strokeStyle = ink
  canvas.fillStyle = ink
  drawLine(canvas, 5, 15, width - 5, 15)
  drawLine(canvas, 5, height - 15, width - 5, height - 15)
  // The dots sit at half height, 12 apart: a width of 40 puts them at 10, 22 and 34.
  for (let x = 10; x < width; x += 12) fillCircle(canvas, x, height / 2, 1)
}

/** The ring is full if `progress` is 1 or more. */
export const CodeProgressRingPainter: Painter<number> = (canvas, { width, height }, progress) => {
  // From here on, coordinates count from the middle, so the ring and the cross need no offsets.
  canvas.translate(width / 2, height / 2)
  canvas.lineWidth = 2
  canvas.strokeStyle = withOpacity(TEAL, 0.3)
  canvas.beginPath()
  canvas.arc(0, 0, 31, 0, TURN)
  canvas.stroke()
  canvas.strokeStyle = AMBER
  canvas.lineCap = 'round'
  canvas.beginPath()
  // Angle 0 points right, so a quarter turn back starts the arc at the top. A progress of 0.5 then
  // runs clockwise to the bottom.
  canvas.arc(0, 0, 31, -TURN / 4, -TURN / 4 + TURN * clamp(progress, 0, 1))
  // At 0 nothing is stroked, which leaves only the faint ring.
  if (progress > 0) canvas.stroke()
  canvas.lineWidth = 1
  canvas.strokeStyle = withOpacity(TEAL, 0.35)
  drawLine(canvas, -17, 0, 17, 0)
  drawLine(canvas, 0, -17, 0, 17)
  canvas.fillStyle = RED
  fillCircle(canvas, 0, 0, 5)
}
