/*
 * Paints the bond card on a canvas, both for the page and for the shared picture. The painter
 * scales the canvas to the card's design size, clips it to the rounded outline and then paints
 * from back to front: ground, badge, avatar, name, days, tiles and foot. The helpers share the
 * state of one canvas, so each one has to put back what the next relies on, such as centred text
 * and full opacity. The eased entrance value fades in the days and tiles and makes their numbers
 * count up.
 */
import bolt from '@material-design-icons/svg/round/bolt.svg?raw'
import chat from '@material-design-icons/svg/round/chat_bubble.svg?raw'
import favorite from '@material-design-icons/svg/round/favorite.svg?raw'
import { drawAiBadge, drawCovering, POSTER_FONT } from '@/shared/posters/drawing'
import { wrapText } from '@/shared/posters/posterText'
import { easeOutCubic } from '@/ui/curves'
import { clamp, fillCircle, type Painter, TURN, withOpacity } from '@/ui/painters/painter'
import { OrbitArcsPainter } from '@/ui/painters/rings'
import { type AgentBond, daysKnown } from './agentBond'

/** The size for which the card is designed. It is scaled to its canvas. */
export const BOND_CARD = { width: 358, height: 448 }

export interface BondCardInputs {
  readonly bond: AgentBond
  readonly avatar: HTMLImageElement | undefined
  readonly background: HTMLImageElement | undefined
  /** Runs from 0 to 1 once, while the numbers appear. */
  readonly entrance: number
  /** True for a shared picture. On the page, the halo is drawn separately, because it is animated. */
  readonly hasHalo: boolean
}

const VIOLET = '#7c5cff'
const PINK = '#ff7ea6'
const GOLD = '#e8c56b'
const MIDDLE = BOND_CARD.width / 2
/**
 * Takes a percentage from 0 to 100, while withOpacity is given fractions such as 0.28.
 */
const white = (opacity: number) => `rgb(255 255 255 / ${opacity}%)`
/**
 * Takes the outline from the first path of the SVG text. The space before the d keeps attributes
 * that merely end in d, such as id, from matching.
 */
const shapeOf = (icon: string) => / d="([^"]+)"/.exec(icon)?.[1] ?? ''

/** The user's history with the agent, on the page and as a picture to share. */
export const BondCardPainter: Painter<BondCardInputs> = (canvas, size, inputs) => {
  const { bond, background } = inputs
  const shown = easeOutCubic(clamp(inputs.entrance, 0, 1))
  // From here on, all coordinates are in card units. A canvas that is 716 wide gets a factor of 2.
  canvas.scale(size.width / BOND_CARD.width, size.height / BOND_CARD.height)
  canvas.save()
  canvas.beginPath()
  // The inset of half a unit puts the line, which is 1 wide, fully inside the card. It must be
  // drawn before clip(), which uses the same path and would cut off its outer half.
  canvas.roundRect(0.5, 0.5, BOND_CARD.width - 1, BOND_CARD.height - 1, 24)
  canvas.strokeStyle = white(12)
  canvas.stroke()
  canvas.clip()
  drawGround(canvas, background)
  drawAiBadge(canvas, BOND_CARD.width - 12, 12, BOND_CARD.width / 20)
  canvas.textAlign = 'center'
  canvas.textBaseline = 'middle'
  drawAvatar(canvas, inputs)
  // The font must be set before the name is wrapped, because measure() uses whatever font the
  // canvas has at that moment.
  canvas.font = `600 20px ${POSTER_FONT}`
  canvas.fillStyle = '#fff'
  const measure = (part: string) => canvas.measureText(part).width
  canvas.fillText(wrapText(bond.agentName || '这位角色', 300, 1, measure)[0] ?? '', MIDDLE, 198)
  drawDays(canvas, daysKnown(bond), shown)
  drawTiles(canvas, bond, shown)
  drawFoot(canvas, bond)
  canvas.restore()
}

/**
 * The plain gradient comes first and is enough without a picture. A picture is laid over it
 * faintly and then darkened towards the bottom, where the tiles and small texts are.
 */
function drawGround(canvas: CanvasRenderingContext2D, background: HTMLImageElement | undefined) {
  const { width, height } = BOND_CARD
  const fill = (stops: readonly (readonly [number, string])[]) => {
    const ground = canvas.createLinearGradient(0, 0, 0, height)
    for (const [stop, color] of stops) ground.addColorStop(stop, color)
    canvas.fillStyle = ground
    canvas.fillRect(0, 0, width, height)
  }
  fill([
    [0, '#241b3d'],
    [0.5, '#160f26'],
    [1, '#0d0917'],
  ])
  if (background) {
    canvas.globalAlpha = 0.38
    drawCovering(canvas, background, { left: 0, top: 0, width, height })
    // Without this reset, the darkening gradient would be drawn at 38% as well.
    canvas.globalAlpha = 1
    fill([
      [0, 'rgb(22 15 38 / 35%)'],
      [0.55, 'rgb(18 12 32 / 72%)'],
      [1, 'rgb(11 7 21 / 92%)'],
    ])
  }
  drawGlow(canvas, { x: width * 0.5, y: height * 0.14 }, width * 0.7, VIOLET, 0.28)
  drawGlow(canvas, { x: width * 0.9, y: height * 0.8 }, width * 0.5, PINK, 0.13)
}

function drawGlow(
  canvas: CanvasRenderingContext2D,
  { x, y }: { x: number; y: number },
  radius: number,
  color: string,
  opacity: number,
) {
  const glow = canvas.createRadialGradient(x, y, 0, x, y, radius)
  glow.addColorStop(0, withOpacity(color, opacity))
  // The glow ends in the same colour at zero opacity, exactly at the edge of the filled circle, so
  // that no rim is visible.
  glow.addColorStop(1, withOpacity(color, 0))
  canvas.fillStyle = glow
  fillCircle(canvas, x, y, radius)
}

/** The area around the avatar. */
export const HALO = { left: MIDDLE - 66, top: 38, side: 132 }

/**
 * The centre is at (179, 104), since 38 + 132 / 2 is 104. The picture has a radius of 48, which
 * leaves 18 units around it for the halo's square.
 */
function drawAvatar(canvas: CanvasRenderingContext2D, { avatar, hasHalo }: BondCardInputs) {
  const centre = { x: MIDDLE, y: HALO.top + HALO.side / 2 }
  if (hasHalo) {
    canvas.save()
    // OrbitArcsPainter gets only a size and no position, so the origin is moved to the corner of
    // the halo.
    canvas.translate(HALO.left, HALO.top)
    OrbitArcsPainter(canvas, { width: HALO.side, height: HALO.side }, { progress: 0 })
    canvas.restore()
  }
  drawGlow(canvas, centre, 66, VIOLET, 0.45)
  canvas.fillStyle = '#241b3d'
  fillCircle(canvas, centre.x, centre.y, 48)
  // Without a picture, the dark disc stays visible inside the ring.
  if (avatar) {
    canvas.save()
    canvas.beginPath()
    canvas.arc(centre.x, centre.y, 48, 0, TURN)
    canvas.clip()
    drawCovering(canvas, avatar, { left: centre.x - 48, top: centre.y - 48, width: 96, height: 96 })
    canvas.restore()
  }
  // The ring comes after the clip is undone. Inside the clip, the outer half of its line would be
  // missing.
  const ring = canvas.createLinearGradient(centre.x - 48, centre.y - 48, centre.x + 48, centre.y + 48)
  ring.addColorStop(0, VIOLET)
  ring.addColorStop(1, PINK)
  canvas.strokeStyle = ring
  canvas.lineWidth = 2.5
  canvas.beginPath()
  canvas.arc(centre.x, centre.y, 48, 0, TURN)
  canvas.stroke()
}

/** Draws "相识 12 天", with the number in gold. */
function drawDays(canvas: CanvasRenderingContext2D, days: number, shown: number) {
  const words = `400 14px ${POSTER_FONT}`
  const figure = `700 19px ${POSTER_FONT}`
  // The canvas has one font at a time, so each part is measured in its own font before the whole
  // line can be centred. With 12 days and shown at 0.5, the number reads 6.
  const parts = [
    { text: '相识 ', font: words, color: white(60) },
    { text: String(Math.round(days * shown)), font: figure, color: GOLD },
    { text: ' 天', font: words, color: white(60) },
  ].map((part) => {
    canvas.font = part.font
    return { ...part, width: canvas.measureText(part.text).width }
  })
  canvas.globalAlpha = shown
  // The parts are set one after the other from a running left edge. If they are 80 wide together,
  // they start at 179 - 40 = 139.
  canvas.textAlign = 'left'
  let left = MIDDLE - parts.reduce((sum, { width }) => sum + width, 0) / 2
  for (const { text, font, color, width } of parts) {
    canvas.font = font
    canvas.fillStyle = color
    canvas.fillText(text, left, 226)
    left += width
  }
  // There is no save() here, so alignment and opacity are put back by hand for the tiles and the
  // foot.
  canvas.textAlign = 'center'
  canvas.globalAlpha = 1
}

const TILE = { width: 104, height: 100, top: 262, gap: 10 }

function drawTiles(canvas: CanvasRenderingContext2D, bond: AgentBond, shown: number) {
  const tiles = [
    { icon: favorite, label: `好感度 · Lv.${bond.level}`, value: bond.affinity, color: PINK },
    { icon: chat, label: '对话 · 条', value: bond.messageCount, color: VIOLET },
    { icon: bolt, label: '活跃值', value: bond.activityValue, color: GOLD },
  ]
  canvas.save()
  canvas.globalAlpha = shown
  // The tiles rise by 14 units while they fade in, and rest in their place when shown is 1.
  canvas.translate(0, 14 * (1 - shown))
  // Three tiles and two gaps take 332 units, so the first tile starts at 179 - 166 = 13. The
  // others follow at 127 and 241, and 13 units remain on the right.
  const first = MIDDLE - (TILE.width * 3 + TILE.gap * 2) / 2
  for (const [place, { icon, label, value, color }] of tiles.entries()) {
    const left = first + place * (TILE.width + TILE.gap)
    const middle = left + TILE.width / 2
    canvas.beginPath()
    canvas.roundRect(left, TILE.top, TILE.width, TILE.height, 14)
    canvas.fillStyle = white(5)
    canvas.fill()
    canvas.strokeStyle = withOpacity(color, 0.22)
    canvas.lineWidth = 1
    canvas.stroke()
    canvas.fillStyle = color
    canvas.save()
    // The icon's outline is 24 units wide and is scaled to 17. Moving it left by 8.5, half of
    // that, centres it in the tile.
    canvas.translate(middle - 8.5, TILE.top + 13)
    canvas.scale(17 / 24, 17 / 24)
    canvas.fill(new Path2D(shapeOf(icon)))
    canvas.restore()
    canvas.font = `700 21px ${POSTER_FONT}`
    // The last argument is a maximum width: a number wider than 88 units is squeezed instead of
    // running over the edge of its tile.
    canvas.fillText(String(Math.round(value * shown)), middle, TILE.top + 51, TILE.width - 16)
    canvas.font = `400 10.5px ${POSTER_FONT}`
    canvas.fillStyle = white(55)
    canvas.fillText(label, middle, TILE.top + 78, TILE.width - 10)
  }
  canvas.restore()
}

function drawFoot(canvas: CanvasRenderingContext2D, { firstMetAt: met }: AgentBond) {
  const line = canvas.createLinearGradient(40, 0, BOND_CARD.width - 40, 0)
  line.addColorStop(0, white(0))
  line.addColorStop(0.5, white(18))
  line.addColorStop(1, white(0))
  canvas.fillStyle = line
  canvas.fillRect(40, 384, BOND_CARD.width - 80, 1)
  canvas.fillStyle = white(60)
  canvas.font = `400 12px ${POSTER_FONT}`
  // Without a date only this line is left out. Months count from 0, hence the + 1.
  if (met)
    canvas.fillText(`初次相遇于 ${met.getFullYear()} 年 ${met.getMonth() + 1} 月 ${met.getDate()} 日`, MIDDLE, 405)
  canvas.font = `700 10px ${POSTER_FONT}`
  canvas.letterSpacing = '5px'
  canvas.fillStyle = white(32)
  // Letter spacing is also added after the last character, which would push the visible text 2.5
  // units to the left of the middle.
  canvas.fillText('澜 汀', MIDDLE + 2.5, 427)
  canvas.letterSpacing = '0px'
}
