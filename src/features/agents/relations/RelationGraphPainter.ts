/*
 * Paints one frame of the network from plain inputs and keeps no state between frames. The
 * positions come from the layout, and `progress` moves the agents out from the middle while lines,
 * labels and discs fade in. Lines and their labels are painted before the agents, so the discs
 * cover the line ends. The helpers share one canvas and its settings, so each sets the font,
 * baseline and colours it depends on.
 */
import { drawCovering, POSTER_FONT } from '@/shared/posters/drawing'
import { wrapText } from '@/shared/posters/posterText'
import { clamp, fillCircle, type Painter, withOpacity } from '@/ui/painters/painter'
import { graphemes } from '@/ui/text/graphemes'
import type { Body, Point } from './forceLayout'
import { type RelationEdge, type RelationNode, relationColor } from './relationGraph'

export interface DrawnNode extends Body, Omit<RelationNode, 'agentId'> {}

export interface RelationGraphInputs {
  readonly nodes: readonly DrawnNode[]
  readonly edges: readonly RelationEdge[]
  /** From 0, when all agents are in the middle, to 1. */
  readonly progress: number
  /**
   * Undefined when no agent is highlighted; then no id matches and everything has its normal size.
   */
  readonly highlightedId: string | undefined
  readonly pictures: ReadonlyMap<string, HTMLImageElement>
}

const ACCENT = '#7c6bf5'
const white = (opacity: number) => withOpacity('#ffffff', opacity)

/** Draws a network of agents: first the lines, then the agents above them. */
export const RelationGraphPainter: Painter<RelationGraphInputs> = (canvas, { width, height }, inputs) => {
  const { nodes, edges, progress } = inputs
  const centre = { x: width / 2, y: height / 2 }
  // Moves a position along the straight line from the middle. With a width of 300 the middle is at
  // x 150, so an agent at x 250 is drawn at 200 when `progress` is 0.5.
  const placeOf = ({ position }: DrawnNode): Point => ({
    x: centre.x + (position.x - centre.x) * progress,
    y: centre.y + (position.y - centre.y) * progress,
  })
  // These two settings hold for the whole frame. Texts are placed by their middle, so the helpers
  // rely on the centred alignment.
  canvas.lineCap = 'round'
  canvas.textAlign = 'center'
  for (const edge of edges) {
    const from = nodes.find(({ id }) => id === edge.fromAgentId)
    const to = nodes.find(({ id }) => id === edge.toAgentId)
    // An edge whose agent is not among the nodes is skipped, as it would have no place to start or
    // end.
    if (from && to) drawEdge(canvas, edge, { from, to, start: placeOf(from), end: placeOf(to) }, inputs)
  }
  for (const node of nodes) drawNode(canvas, node, placeOf(node), inputs)
}

interface Ends {
  from: DrawnNode
  to: DrawnNode
  start: Point
  end: Point
}

/**
 * The distance in pixels of the control point from the straight line. The curve itself gets only
 * half as far, 7 pixels in its middle.
 */
const BEND = 14

/** Lines are slightly bent, so that two between the same agents can be told apart. */
function bendPoint(start: Point, end: Point): Point {
  // The offset is at a right angle to the direction of the line. From (0, 0) to (100, 0) the bend
  // is at (50, 14), and the other way round at (50, -14), so a relation and its reverse curve to
  // opposite sides.
  const [x, y] = [end.x - start.x, end.y - start.y]
  const length = Math.hypot(x, y)
  const middle = { x: (start.x + end.x) / 2, y: (start.y + end.y) / 2 }
  // At progress 0 all agents lie on the same point, and the division by the length would give no
  // usable number.
  return length < 0.01 ? middle : { x: middle.x - (y / length) * BEND, y: middle.y + (x / length) * BEND }
}

function drawEdge(canvas: CanvasRenderingContext2D, edge: RelationEdge, ends: Ends, inputs: RelationGraphInputs) {
  const { from, to, start, end } = ends
  const { progress, highlightedId } = inputs
  const isHighlighted = highlightedId === from.id || highlightedId === to.id
  // An edge counts as dimmed as soon as one of its agents is not visible.
  const isDimmed = !from.visible || !to.visible
  const color = relationColor(edge.colorIndex)
  const bend = bendPoint(start, end)
  // Dimming wins over highlighting. A normal line at half the progress has an opacity of 0.6 * 0.5
  // = 0.3.
  const tone = withOpacity(color, (isDimmed ? 0.22 : isHighlighted ? 0.95 : 0.6) * progress)
  canvas.strokeStyle = tone
  canvas.lineWidth = isHighlighted ? 2.6 : 1.7
  canvas.beginPath()
  canvas.moveTo(start.x, start.y)
  canvas.quadraticCurveTo(bend.x, bend.y, end.x, end.y)
  canvas.stroke()
  // A quadratic curve arrives at its end in the direction from the control point, so the arrow is
  // aimed from the bend and not from the start.
  if (edge.directed) drawArrow(canvas, bend, end, tone)
  // Labels wait for the last quarter of the movement: 0 up to a progress of 0.75, 0.5 at 0.875 and
  // 1 at the end. Before that they would lie on top of each other near the middle.
  const shown = clamp((progress - 0.75) / 0.25, 0, 1)
  if (shown > 0 && edge.label) drawLabel(canvas, edge.label, bend, color, shown, isDimmed)
}

function drawArrow(canvas: CanvasRenderingContext2D, from: Point, end: Point, tone: string) {
  const length = Math.hypot(end.x - from.x, end.y - from.y)
  if (length < 0.01) return
  // A vector of length 1 along the line; (-y, x) is the one across it, which is used for the two
  // back corners.
  const [x, y] = [(end.x - from.x) / length, (end.y - from.y) / length]
  // The end is the middle of an agent, whose disc is painted later. The tip stays 30 pixels away
  // from it, which leaves 6 pixels to a normal disc with a radius of 24.
  const tip = { x: end.x - 30 * x, y: end.y - 30 * y }
  const base = { x: tip.x - 9 * x, y: tip.y - 9 * y }
  canvas.fillStyle = tone
  canvas.beginPath()
  canvas.moveTo(tip.x, tip.y)
  canvas.lineTo(base.x - 5 * y, base.y + 5 * x)
  canvas.lineTo(base.x + 5 * y, base.y - 5 * x)
  canvas.fill()
}

function drawLabel(
  canvas: CanvasRenderingContext2D,
  label: string,
  at: Point,
  color: string,
  shown: number,
  isDimmed: boolean,
) {
  canvas.font = `600 10.5px ${POSTER_FONT}`
  // The font has to be set before measuring. The 12 extra pixels leave 6 on each side of the text.
  const width = canvas.measureText(label).width + 12
  const height = 19
  canvas.beginPath()
  canvas.roundRect(at.x - width / 2, at.y - height / 2, width, height, 7)
  canvas.fillStyle = withOpacity('#11151d', 0.88 * shown)
  canvas.fill()
  canvas.lineWidth = 1
  canvas.strokeStyle = withOpacity(color, (isDimmed ? 0.15 : 0.45) * shown)
  canvas.stroke()
  canvas.fillStyle = white((isDimmed ? 0.35 : 0.9) * shown)
  canvas.textBaseline = 'middle'
  canvas.fillText(label, at.x, at.y + 0.5)
}

function drawNode(canvas: CanvasRenderingContext2D, node: DrawnNode, at: Point, inputs: RelationGraphInputs) {
  const { progress, highlightedId, pictures } = inputs
  const { isCentre, visible, agentName } = node
  // A highlighted agent grows by 12 percent, so the centre goes from 30 to 33.6. Ring, picture and
  // name all follow this radius.
  const radius = (isCentre ? 30 : 24) * (node.id === highlightedId ? 1.12 : 1)
  if (isCentre) {
    // The glow starts at the edge of the disc and fades to nothing 18 pixels further out. It is
    // painted first, so the disc covers its inner part.
    const glow = canvas.createRadialGradient(at.x, at.y, radius, at.x, at.y, radius + 18)
    glow.addColorStop(0, withOpacity(ACCENT, 0.3 * progress))
    glow.addColorStop(1, withOpacity(ACCENT, 0))
    canvas.fillStyle = glow
    fillCircle(canvas, at.x, at.y, radius + 18)
  }
  canvas.fillStyle = withOpacity('#1b2029', progress)
  fillCircle(canvas, at.x, at.y, radius)
  // There may be no picture for this address, for instance before it has loaded; then the first
  // character of the name stands in, or "?" for an empty name.
  const picture = pictures.get(node.avatarUrl)
  // The picture is 1.5 pixels smaller than the disc, which keeps its edge under the ring.
  if (picture) drawPicture(canvas, picture, at, radius - 1.5, (visible ? 1 : 0.35) * progress)
  else {
    canvas.font = `700 ${isCentre ? 20 : 16}px ${POSTER_FONT}`
    canvas.fillStyle = white((visible ? 0.95 : 0.4) * progress)
    canvas.textBaseline = 'middle'
    canvas.fillText(graphemes(agentName)[0] ?? '?', at.x, at.y)
  }
  canvas.beginPath()
  canvas.arc(at.x, at.y, radius, 0, 2 * Math.PI)
  canvas.lineWidth = isCentre ? 2.4 : 1.4
  canvas.strokeStyle = withOpacity(isCentre ? ACCENT : '#3a4250', (visible ? 1 : 0.4) * progress)
  canvas.stroke()

  canvas.font = `${isCentre ? 700 : 500} 11px ${POSTER_FONT}`
  canvas.fillStyle = white((visible ? 0.85 : 0.35) * progress)
  canvas.textBaseline = 'top'
  const words = visible ? agentName : `${agentName}（未公开）`
  // Keeps the name to one line of at most 84 pixels. The measuring uses the font set above, so it
  // has to come after that.
  const [name = ''] = wrapText(words, 84, 1, (part) => canvas.measureText(part).width)
  canvas.fillText(name, at.x, at.y + radius + 13)
}

function drawPicture(
  canvas: CanvasRenderingContext2D,
  picture: HTMLImageElement,
  at: Point,
  radius: number,
  opacity: number,
) {
  // The clip and the opacity must not reach the next drawing. `restore` takes both back, and a
  // clip could not simply be widened again.
  canvas.save()
  canvas.globalAlpha = opacity
  canvas.beginPath()
  canvas.arc(at.x, at.y, radius, 0, 2 * Math.PI)
  canvas.clip()
  drawCovering(canvas, picture, { left: at.x - radius, top: at.y - radius, width: 2 * radius, height: 2 * radius })
  canvas.restore()
}
