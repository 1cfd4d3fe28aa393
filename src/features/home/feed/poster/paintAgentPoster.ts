/*
 * Paints the poster from back to front: ground, picture, shade, glow and badge, then the texts.
 * The texts are stacked from the bottom upwards, since the introduction varies in height and its
 * upper edge decides where the name goes. The helpers share one canvas, so alignment and letter
 * spacing are put back after use, while each text sets its own font.
 */
import type { AgentCard } from '@/shared/agents'
import { drawAiBadge, drawCovering, POSTER_FONT } from '@/shared/posters/drawing'
import { readableAccent, wrapText } from '@/shared/posters/posterText'
import { fillCircle, type Painter, withOpacity } from '@/ui/painters/painter'

export const POSTER = { width: 390, height: 690 }

export interface PosterInputs {
  card: AgentCard
  /** the background; undefined while it is loading or if it can't be loaded */
  picture: HTMLImageElement | undefined
}

const EDGE = 28
const AI_BADGE = { ground: 'rgb(0 0 0 / 45%)', outline: 'rgb(255 255 255 / 30%)', round: 0.64 }
const GOLD = '#f8dfa6'

/** A picture for sharing an agent. Its layout of 390 × 690 is scaled to the canvas. */
export const paintAgentPoster: Painter<PosterInputs> = (canvas, size, { card, picture }) => {
  // From here on all numbers are layout units: on a canvas of 780 × 1380 each counts double.
  canvas.scale(size.width / POSTER.width, size.height / POSTER.height)
  canvas.beginPath()
  canvas.roundRect(0, 0, POSTER.width, POSTER.height, 20)
  // Stays in force for everything below, so the picture, shade and glow also get the rounded
  // corners.
  canvas.clip()
  canvas.fillStyle = '#000'
  canvas.fillRect(0, 0, POSTER.width, POSTER.height)
  if (picture) drawCovering(canvas, picture, { left: 0, top: 0, ...POSTER })
  darken(canvas)
  drawGlow(canvas, card.backgroundColor)
  drawAiBadge(canvas, POSTER.width - 18, 18, 11, AI_BADGE)

  // Texts and lines use this variant, while the glow and the tiles keep the card's own colour.
  const accent = readableAccent(card.backgroundColor)
  // Every y given to fillText below is therefore the middle of a line, not its baseline.
  canvas.textBaseline = 'middle'
  // 690 - 28 - 36 = 626, which puts the divider at 606 and the end of the introduction at 588. Two
  // lines of 24 then start at 540, and the middle of the name is at 506.
  const brandTop = POSTER.height - EDGE - 36
  drawBrand(canvas, brandTop, card.backgroundColor)
  drawDivider(canvas, brandTop - 20, accent)
  const wordsTop = drawIntroduction(canvas, brandTop - 38, card.introduction, accent)
  drawName(canvas, wordsTop - 34, card, accent)
}

/**
 * Leaves the top of the picture clear and is almost black behind the texts, with 85% reached at
 * about y = 449.
 */
function darken(canvas: CanvasRenderingContext2D) {
  const shade = canvas.createLinearGradient(0, 0, 0, POSTER.height)
  for (const [stop, opacity] of [
    [0, 0],
    [0.35, 0.3],
    [0.65, 0.85],
    [1, 0.95],
  ] as const)
    shade.addColorStop(stop, `rgb(0 0 0 / ${opacity})`)
  canvas.fillStyle = shade
  canvas.fillRect(0, 0, POSTER.width, POSTER.height)
}

function drawGlow(canvas: CanvasRenderingContext2D, color: string) {
  // The centre is (350, 40), so the circle sticks out by 60 at the top and right, where the clip
  // cuts it off.
  const [x, y] = [POSTER.width + 60 - 100, 100 - 60]
  const glow = canvas.createRadialGradient(x, y, 0, x, y, 100)
  glow.addColorStop(0, withOpacity(color, 0.3))
  // The same colour at zero opacity: canvas gradients don't premultiply, so fading to transparent
  // black would add a grey tint.
  glow.addColorStop(1, withOpacity(color, 0))
  canvas.fillStyle = glow
  fillCircle(canvas, x, y, 100)
}

function drawBrand(canvas: CanvasRenderingContext2D, top: number, color: string) {
  const tile = canvas.createLinearGradient(EDGE, top, EDGE + 36, top + 36)
  tile.addColorStop(0, GOLD)
  tile.addColorStop(1, withOpacity(color, 1))
  canvas.fillStyle = tile
  canvas.beginPath()
  canvas.roundRect(EDGE, top, 36, 36, 10)
  canvas.fill()
  canvas.fillStyle = '#2a1d10'
  canvas.font = `700 20px LantingBrand, ${POSTER_FONT}`
  canvas.textAlign = 'center'
  canvas.fillText('澜', EDGE + 18, top + 19)
  canvas.textAlign = 'left'
  canvas.fillStyle = GOLD
  canvas.font = `600 15px LantingBrand, ${POSTER_FONT}`
  canvas.letterSpacing = '3px'
  canvas.fillText('澜汀', EDGE + 48, top + 10)
  // Letter spacing stays on the canvas and would widen the slogan and the later measurements.
  canvas.letterSpacing = '0px'
  canvas.fillStyle = 'rgb(255 255 255 / 45%)'
  canvas.font = `400 11px ${POSTER_FONT}`
  canvas.fillText('每个灵魂都有故事，来澜汀聊聊', EDGE + 48, top + 29)
}

function drawDivider(canvas: CanvasRenderingContext2D, y: number, accent: string) {
  const line = canvas.createLinearGradient(EDGE, 0, POSTER.width - EDGE, 0)
  line.addColorStop(0, withOpacity(accent, 0))
  line.addColorStop(0.5, withOpacity(accent, 0.6))
  line.addColorStop(1, withOpacity(accent, 0))
  canvas.fillStyle = line
  canvas.fillRect(EDGE, y, POSTER.width - 2 * EDGE, 1)
}

const LINE = 24

/** Returns the upper edge of the text. */
function drawIntroduction(canvas: CanvasRenderingContext2D, bottom: number, text: string, accent: string): number {
  // Must come before measuring, because measureText uses the current font.
  canvas.font = `italic 400 15px ${POSTER_FONT}`
  const measure = (part: string) => canvas.measureText(part).width
  // 390 - 56 - 15 = 319 units remain beside the bar and its gap.
  const lines = wrapText(text, POSTER.width - 2 * EDGE - 15, 5, measure)
  const top = bottom - lines.length * LINE
  // Without lines the bar would get a height of -6. The name then moves down into the free space.
  if (lines.length === 0) return top
  canvas.fillStyle = accent
  canvas.beginPath()
  canvas.roundRect(EDGE, top + 3, 3, lines.length * LINE - 6, 1.5)
  canvas.fill()
  canvas.fillStyle = 'rgb(255 255 255 / 80%)'
  // The half step hits the middle of each line: 12, 36, 60 below the top.
  for (const [index, line] of lines.entries()) canvas.fillText(line, EDGE + 15, top + (index + 0.5) * LINE)
  return top
}

function drawName(canvas: CanvasRenderingContext2D, middle: number, card: AgentCard, accent: string) {
  canvas.font = `800 32px ${POSTER_FONT}`
  const measure = (part: string) => canvas.measureText(part).width
  // Leaves 288 units for the name; the other 46 hold the gap of 12 and the badge of 32.
  const [name = ''] = wrapText(card.agentName, POSTER.width - 2 * EDGE - 46, 1, measure)
  const width = measure(name)
  // Keeps the gradient from having no length if the name is empty.
  const fill = canvas.createLinearGradient(EDGE, 0, EDGE + Math.max(width, 1), 0)
  fill.addColorStop(0, '#fff')
  fill.addColorStop(1, accent)
  canvas.fillStyle = fill
  canvas.fillText(name, EDGE, middle)

  const left = EDGE + width + 12
  const box = canvas.createLinearGradient(left, middle - 10, left + 32, middle + 10)
  box.addColorStop(0, withOpacity(card.backgroundColor, 1))
  box.addColorStop(1, withOpacity(card.backgroundColor, 0.7))
  // Limits the shadow to the box; the letters on it would otherwise glow too.
  canvas.save()
  canvas.shadowColor = withOpacity(accent, 0.6)
  canvas.shadowBlur = 24
  canvas.fillStyle = box
  canvas.beginPath()
  canvas.roundRect(left, middle - 10, 32, 20, 6)
  canvas.fill()
  canvas.restore()
  canvas.fillStyle = '#fff'
  canvas.font = `700 12px ${POSTER_FONT}`
  canvas.textAlign = 'center'
  canvas.fillText('AI', left + 16, middle + 0.5)
  canvas.textAlign = 'left'
}
