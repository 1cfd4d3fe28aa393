/*
 * Runs the force layout on a canvas and lets the user drag or tap agents. A new graph, a new
 * canvas size, a drag and its end all call run, which keeps a single clock going. Each tick calls
 * step to move the agents and draw to paint them, until step reports rest. These functions share
 * the variables of createGraphStage: moveBodies and the pointer listeners write positions into the
 * node objects, and the painter reads them. Nothing is placed until the ResizeObserver has
 * delivered a size.
 */
import { pictureAddresses } from '@/core/media/addresses'
import { haptic } from '@/platform/phone'
import { easeOutCubic } from '@/ui/curves'
import { prefersReducedMotion } from '@/ui/motion'
import { startClock } from '@/ui/painters/clock'
import type { Size } from '@/ui/painters/painter'
import { type Body, findBodyAt, keepInside, moveBodies, type Point, placeInRing } from './forceLayout'
import { type DrawnNode, RelationGraphPainter } from './RelationGraphPainter'
import type { RelationEdge, RelationNode } from './relationGraph'

/**
 * Added to the progress in each step: 22 steps give 0.99 and the 23rd is cut to 1, so the agents
 * take 23 frames to appear.
 */
const APPEARS_BY = 0.045
const AT_REST = 0.35
/** After this, the agents only move by invisible distances. */
const MOST_FRAMES = 180
/**
 * How many frames are calculated before the first one is shown, because the agents need seconds to find their places.
 */
const SETTLED_UNSEEN = 1000
/** How far a finger may move during a tap. */
const SLACK = 6

export interface StageInputs {
  readonly nodes: readonly RelationNode[]
  readonly edges: readonly RelationEdge[]
  readonly focusId: string
  readonly onNodeTap?: (agentId: string) => void
}

/** Moves and draws a network of agents on a canvas until everything is at rest. */
export function createGraphStage(canvas: HTMLCanvasElement) {
  let inputs: StageInputs = { nodes: [], edges: [], focusId: '' }
  let nodes: DrawnNode[] = []
  let size: Size = { width: 0, height: 0 }
  let isPlaced = false
  let progress = 0
  let frames = 0
  let stopClock: (() => void) | undefined
  let held: { node: DrawnNode; from: Point; isDragged: boolean } | undefined
  const pictures = new Map<string, HTMLImageElement>()
  const loading = new Set<string>()
  let isClosed = false

  function draw() {
    const context = canvas.getContext('2d')
    if (!context || size.width === 0) return
    context.reset()
    // The canvas is measured in device pixels, but positions are in CSS pixels. With a ratio of 3,
    // a width of 358 becomes 1074 and the scale is 3. Without the reset before it, the scales
    // would multiply from frame to frame.
    context.scale(canvas.width / size.width, canvas.height / size.height)
    RelationGraphPainter(context, size, {
      nodes,
      edges: inputs.edges,
      progress: easeOutCubic(progress),
      highlightedId: held?.isDragged ? held.node.id : undefined,
      pictures,
    })
  }

  /** Calculates one frame. Returns false when everything is at rest. */
  function step(): boolean {
    // Ends the clock while there is no size. isPlaced stays false, so the run after the first
    // measurement still places the agents.
    if (size.width === 0) return false
    const springs = inputs.edges.map(({ fromAgentId: from, toAgentId: to }) => ({ from, to }))
    if (!isPlaced) {
      placeInRing(nodes, size)
      // Two agents would stay exactly above and below the central one. A triangle is easier to read.
      for (const node of nodes) if (node.isCentre) node.position.x += 3
      for (let frame = 0; frame < SETTLED_UNSEEN; frame++) moveBodies(nodes, springs, size)
    }
    isPlaced = true
    progress = Math.min(1, progress + APPEARS_BY)
    const speeds = moveBodies(nodes, springs, size)
    // The order matters: frames only counts once the agents have appeared and none is dragged, so
    // neither phase uses up the limit of MOST_FRAMES.
    return held?.isDragged === true || progress < 1 || (speeds >= AT_REST && ++frames < MOST_FRAMES)
  }

  function run() {
    // Also done while the clock is running, so every change gets the full number of frames again.
    frames = 0
    if (stopClock || isClosed) return
    if (prefersReducedMotion()) {
      // Calculates up to the resting state and draws once. During a drag step always returns true,
      // so the loop must end after one step; the next pointermove calculates another.
      while (step() && !held?.isDragged);
      draw()
      return
    }
    stopClock = startClock(() => {
      const goesOn = step()
      draw()
      // Must be cleared, because run returns early while stopClock is set and could never start
      // the clock again.
      if (!goesOn) stopClock = undefined
      return goesOn
    })
  }

  async function loadPicture(url: string) {
    if (!url || loading.has(url)) return
    loading.add(url)
    for (const address of pictureAddresses(url, 'thumb')) {
      const picture = new Image()
      picture.src = address
      const isThere = await picture.decode().then(
        () => true,
        () => false,
      )
      // The stage may have been closed during decoding. Then the cleared map must stay empty and
      // nothing may be drawn.
      if (isClosed) return
      if (!isThere) continue
      pictures.set(url, picture)
      return draw()
    }
    // Reached only if no address worked. The next setGraph may then try again, whereas a loaded
    // picture stays in the set and isn't requested twice.
    loading.delete(url)
  }

  /** Known agents keep their positions. New ones appear near the middle. */
  function setGraph(next: StageInputs) {
    const hasChanged = next.nodes.length !== nodes.length || next.edges.length !== inputs.edges.length
    inputs = next
    let newcomers = 0
    nodes = next.nodes.map(({ agentId, ...node }) => {
      const known: Body | undefined = nodes.find(({ id }) => id === agentId)
      if (!known) newcomers++
      // Each newcomer starts at another point, the first at (+7, -5) from the middle and the
      // second at (+14, -10), so that they don't cover each other.
      const start = { x: size.width / 2 + 7 * newcomers, y: size.height / 2 - 5 * newcomers }
      const { position, velocity, pinned } = known ?? { position: start, velocity: { x: 0, y: 0 }, pinned: false }
      return { ...node, id: agentId, isCentre: agentId === next.focusId, position, velocity, pinned }
    })
    for (const { avatarUrl } of nodes) void loadPicture(avatarUrl)
    if (hasChanged || newcomers > 0) run()
    else draw()
  }

  const resizing = new ResizeObserver(([entry]) => {
    if (!entry) return
    size = { width: entry.contentRect.width, height: entry.contentRect.height }
    canvas.width = Math.round(size.width * devicePixelRatio)
    canvas.height = Math.round(size.height * devicePixelRatio)
    // The old positions belong to the old size, so the next step builds the ring again.
    isPlaced = false
    run()
  })
  resizing.observe(canvas)

  const pointOf = ({ clientX, clientY }: { clientX: number; clientY: number }): Point => {
    const { left, top } = canvas.getBoundingClientRect()
    return { x: clientX - left, y: clientY - top }
  }
  const listening = new AbortController()
  // With passive set to false, preventDefault can stop scrolling. The shared signal lets close
  // remove all listeners at once.
  const listen = <K extends keyof HTMLElementEventMap>(name: K, listener: (event: HTMLElementEventMap[K]) => void) =>
    canvas.addEventListener(name, listener, { signal: listening.signal, passive: false })

  // A finger that starts on an agent moves it. Elsewhere it scrolls the page.
  listen('touchstart', (event) => {
    const [touch] = event.touches
    if (touch && findBodyAt(nodes, pointOf(touch))) event.preventDefault()
  })
  listen('pointerdown', (event) => {
    const from = pointOf(event)
    const node = event.isPrimary && event.button === 0 ? findBodyAt(nodes, from) : undefined
    if (!node) return
    held = { node, from, isDragged: false }
    // Keeps the moves and the release coming to the canvas when the finger leaves it. Otherwise
    // the agent could stay held.
    canvas.setPointerCapture(event.pointerId)
  })
  listen('pointermove', (event) => {
    if (!held || !event.isPrimary) return
    const point = pointOf(event)
    if (!held.isDragged) {
      if (Math.hypot(point.x - held.from.x, point.y - held.from.y) < SLACK) return
      haptic('selection')
      held.isDragged = true
      held.node.pinned = true
    }
    // moveBodies skips pinned agents, so the position is set here, within the same limits as in
    // the layout.
    held.node.position = keepInside(point, size)
    run()
  })
  const letGo = () => {
    const last = held
    held = undefined
    if (last?.isDragged) {
      last.node.pinned = false
      run()
    }
    return last
  }
  listen('pointerup', () => {
    const last = letGo()
    // After a drag, the release isn't a tap. Agents that aren't visible don't react to taps
    // either.
    if (!last || last.isDragged || !last.node.visible) return
    haptic('light')
    inputs.onNodeTap?.(last.node.id)
  })
  listen('pointercancel', letGo)

  return {
    setGraph,
    close() {
      // Set first, because later calls of run and pictures still loading check it.
      isClosed = true
      stopClock?.()
      resizing.disconnect()
      listening.abort()
      pictures.clear()
    },
  }
}
