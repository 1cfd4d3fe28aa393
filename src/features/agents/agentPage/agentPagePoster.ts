import type { AgentDetail } from '@/shared/agents'
import { drawAiBadge, drawCovering, POSTER_FONT } from '@/shared/posters/drawing'
import { loadPicture, makePictureFile, pictureInTime, shareOrSave } from '@/shared/posters/posterFile'
import { wrapText } from '@/shared/posters/posterText'
import type { Painter } from '@/ui/painters/painter'
import { stripHtmlMarkup } from '@/ui/text/stripHtmlMarkup'

const POSTER = { width: 360, height: 560 }
const EDGE = 24
const ROOM = POSTER.width - 2 * EDGE
const FACE = 62
const LINE = 21
const white = (opacity: number) => `rgb(255 255 255 / ${opacity}%)`

interface PosterInputs {
  detail: AgentDetail
  picture: HTMLImageElement | undefined
}

/** A picture of the agent for people who may not have the app. It is drawn from bottom to top. */
const paintAgentPagePoster: Painter<PosterInputs> = (canvas, { width, height }, { detail, picture }) => {
  canvas.fillStyle = '#0b0b14'
  canvas.fillRect(0, 0, width, height)
  if (picture) drawCovering(canvas, picture, { left: 0, top: 0, width, height })
  const shade = canvas.createLinearGradient(0, 0, 0, height)
  shade.addColorStop(0, 'rgb(0 0 0 / 20%)')
  shade.addColorStop(0.42, 'rgb(0 0 0 / 60%)')
  shade.addColorStop(1, 'rgb(7 7 12 / 96%)')
  canvas.fillStyle = shade
  canvas.fillRect(0, 0, width, height)

  canvas.textBaseline = 'middle'
  drawBrand(canvas)
  drawAiBadge(canvas, width - EDGE, EDGE - 4, 18)
  drawFoot(canvas, detail)
  let top = height - EDGE - 38
  top = drawIntroduction(canvas, detail, top - 16)
  top = drawTags(canvas, detail.tags, top - 12)
  top = drawName(canvas, detail.agentName, top - 10)
  if (picture) drawFace(canvas, picture, top - 14 - FACE)
}

function drawBrand(canvas: CanvasRenderingContext2D) {
  canvas.font = `700 14px ${POSTER_FONT}`
  const width = canvas.measureText('澜汀').width + 24
  canvas.beginPath()
  canvas.roundRect(EDGE, EDGE, width, 28, 14)
  canvas.fillStyle = 'rgb(123 95 255 / 80%)'
  canvas.fill()
  canvas.fillStyle = '#fff'
  canvas.fillText('澜汀', EDGE + 12, EDGE + 14.5)
}

function drawFoot(canvas: CanvasRenderingContext2D, { authorName }: AgentDetail) {
  const middle = POSTER.height - EDGE - 8
  canvas.fillStyle = white(14)
  canvas.fillRect(EDGE, middle - 22, ROOM, 1)
  canvas.font = `400 12px ${POSTER_FONT}`
  const invitation = '在「澜汀」和 TA 聊天'
  const taken = canvas.measureText(invitation).width
  const measure = (part: string) => canvas.measureText(part).width
  canvas.fillStyle = white(60)
  const [author = ''] = wrapText(`由 ${authorName} 创作`, ROOM - taken - 12, 1, measure)
  canvas.fillText(author, EDGE, middle)
  canvas.fillStyle = '#aa90ff'
  canvas.fillText(invitation, EDGE + ROOM - taken, middle)
}

/** Like the following functions, returns the top edge of what it has drawn. */
function drawIntroduction(canvas: CanvasRenderingContext2D, { introduction }: AgentDetail, bottom: number): number {
  canvas.font = `400 13.5px ${POSTER_FONT}`
  canvas.fillStyle = white(82)
  const lines = wrapText(stripHtmlMarkup(introduction), ROOM, 3, (part) => canvas.measureText(part).width)
  const top = bottom - lines.length * LINE
  for (const [index, line] of lines.entries()) canvas.fillText(line, EDGE, top + (index + 0.5) * LINE)
  return top
}

function drawTags(canvas: CanvasRenderingContext2D, tags: readonly string[], bottom: number): number {
  if (tags.length === 0) return bottom
  canvas.font = `500 11.5px ${POSTER_FONT}`
  const chips: { tag: string; left: number; row: number; width: number }[] = []
  let [left, row] = [0, 0]
  for (const tag of tags.slice(0, 4)) {
    const width = Math.min(canvas.measureText(tag).width + 20, ROOM)
    if (left > 0 && left + width > ROOM) [left, row] = [0, row + 1]
    chips.push({ tag, left, row, width })
    left += width + 7
  }
  const top = bottom - (row + 1) * 31 + 7
  for (const chip of chips) {
    const [x, y] = [EDGE + chip.left, top + chip.row * 31]
    canvas.beginPath()
    canvas.roundRect(x, y, chip.width, 24, 12)
    canvas.fillStyle = white(14)
    canvas.fill()
    canvas.fillStyle = '#fff'
    canvas.fillText(chip.tag, x + 10, y + 12.5, chip.width - 20)
  }
  return top
}

function drawName(canvas: CanvasRenderingContext2D, name: string, bottom: number): number {
  canvas.font = `800 32px ${POSTER_FONT}`
  canvas.fillStyle = '#fff'
  const [line = ''] = wrapText(name, ROOM, 1, (part) => canvas.measureText(part).width)
  canvas.fillText(line, EDGE, bottom - 20)
  return bottom - 40
}

function drawFace(canvas: CanvasRenderingContext2D, picture: HTMLImageElement, top: number) {
  canvas.save()
  canvas.beginPath()
  canvas.roundRect(EDGE, top, FACE, FACE, 14)
  canvas.clip()
  drawCovering(canvas, picture, { left: EDGE, top, width: FACE, height: FACE })
  canvas.restore()
}

/** Shares the agent as a picture. */
export async function shareAgent(detail: AgentDetail): Promise<void> {
  const inputs = { detail, picture: await pictureInTime(loadPicture(detail.avatarUrl)) }
  const file = await makePictureFile(paintAgentPagePoster, POSTER, inputs, `agent-${detail.agentId}`)
  await shareOrSave(file, `${detail.agentName} · 来「澜汀」和 TA 聊天`)
}
