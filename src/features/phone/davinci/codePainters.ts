import { clamp, fillCircle, type Painter, type Size, TURN, withOpacity, wrap } from '@/ui/painters/painter'
import { AMBER, RED, TEAL } from './stageCards'

function drawLine(canvas: CanvasRenderingContext2D, x: number, y: number, endX: number, endY: number) {
  canvas.beginPath()
  canvas.moveTo(x, y)
  canvas.lineTo(endX, endY)
  canvas.stroke()
}

/** A band of light that goes down over the whole page once in a round. */
function drawSweep(canvas: CanvasRenderingContext2D, { width, height }: Size, progress: number, band: number) {
  const top = (height + band) * progress - band
  const light = canvas.createLinearGradient(0, 0, width, 0)
  light.addColorStop(0, withOpacity(TEAL, 0))
  light.addColorStop(0.5, withOpacity(TEAL, 0.065))
  light.addColorStop(1, withOpacity(TEAL, 0))
  canvas.fillStyle = light
  canvas.fillRect(0, top, width, band)
}

/** Behind the lobby: slanted lines that drift, and specks of gold. `progress` runs from 0 to 1 and begins anew. */
export const CodeLobbyBackdropPainter: Painter<number> = (canvas, size, progress) => {
  const { width, height } = size
  canvas.strokeStyle = withOpacity(TEAL, 0.035)
  for (let x = 34 * progress - 34; x < width + 34; x += 34) drawLine(canvas, x, 0, x - 70, height)
  drawSweep(canvas, size, progress, 90)
  canvas.fillStyle = withOpacity(AMBER, 0.08)
  for (let speck = 0; speck < 22; speck++) {
    const x = wrap(83 * speck + 18 * Math.sin(TURN * progress + speck), Math.max(width, 1))
    fillCircle(canvas, x, wrap(137 * speck + 48 * progress, Math.max(height, 1)), 1.2)
  }
}

/** Behind a match: level lines that drift down. */
export const CodeMatchBackdropPainter: Painter<number> = (canvas, size, progress) => {
  canvas.strokeStyle = withOpacity(TEAL, 0.025)
  for (let y = 28 * progress - 28; y < size.height; y += 28) drawLine(canvas, 0, y, size.width, y)
  drawSweep(canvas, size, progress, 80)
}

/** The marks on a tile, behind its number. */
export const CodeTileFacePainter: Painter<{ readonly isWhite: boolean }> = (canvas, { width, height }, { isWhite }) => {
  const ink = withOpacity(isWhite ? '#101314' : TEAL, 0.09)
  canvas.strokeStyle = ink
  canvas.fillStyle = ink
  drawLine(canvas, 5, 15, width - 5, 15)
  drawLine(canvas, 5, height - 15, width - 5, height - 15)
  for (let x = 10; x < width; x += 12) fillCircle(canvas, x, height / 2, 1)
}

/** How far a match has come: from 0 to 1, and full from then on. */
export const CodeProgressRingPainter: Painter<number> = (canvas, { width, height }, progress) => {
  canvas.translate(width / 2, height / 2)
  canvas.lineWidth = 2
  canvas.strokeStyle = withOpacity(TEAL, 0.3)
  canvas.beginPath()
  canvas.arc(0, 0, 31, 0, TURN)
  canvas.stroke()
  canvas.strokeStyle = AMBER
  canvas.lineCap = 'round'
  canvas.beginPath()
  canvas.arc(0, 0, 31, -TURN / 4, -TURN / 4 + TURN * clamp(progress, 0, 1))
  if (progress > 0) canvas.stroke()
  canvas.lineWidth = 1
  canvas.strokeStyle = withOpacity(TEAL, 0.35)
  drawLine(canvas, -17, 0, 17, 0)
  drawLine(canvas, 0, -17, 0, 17)
  canvas.fillStyle = RED
  fillCircle(canvas, 0, 0, 5)
}
