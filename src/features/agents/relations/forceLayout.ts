import type { Size } from '@/ui/painters/painter'

export interface Point {
  x: number
  y: number
}

/** An agent that the layout can move. */
export interface Body {
  readonly id: string
  readonly isCentre: boolean
  position: Point
  velocity: Point
  /** The user is dragging it, so the layout doesn't move it. */
  pinned: boolean
}

export interface Spring {
  readonly from: string
  readonly to: string
}

const REPULSION = 26_000
const SPRING_LENGTH = 108
const STIFFNESS = 0.035
const CENTRING = { centre: 0.042, other: 0.012 }
const DAMPING = 0.86
const TOP_SPEED = 240
const TIME_STEP = 0.016
const WALL = 42
const WALL_PUSH = 2.5
const NEAR = 34
/** The smallest distance to the edge. Without it, many agents would push each other out of the picture. */
const EDGE = 32
/** Larger, because the name is below the agent. */
const LOWER_EDGE = 50

/** Puts the other agents in a circle around the central one, starting above it. */
export function placeInRing(bodies: readonly Body[], { width, height }: Size) {
  const centre = { x: width / 2, y: height / 2 }
  const radius = Math.min(width, height) * 0.32
  const others = bodies.filter(({ isCentre }) => !isCentre)
  for (const body of bodies) {
    const angle = (others.indexOf(body) / Math.max(others.length, 1)) * 2 * Math.PI - Math.PI / 2
    const distance = body.isCentre ? 0 : radius
    body.position = { x: centre.x + Math.cos(angle) * distance, y: centre.y + Math.sin(angle) * distance }
    body.velocity = { x: 0, y: 0 }
  }
}

function addRepulsion(bodies: readonly Body[], forces: readonly Point[]) {
  for (const [i, one] of bodies.entries())
    for (let j = i + 1; j < bodies.length; j++) {
      const other = bodies[j] as Body
      let x = one.position.x - other.position.x
      let y = one.position.y - other.position.y
      // two agents at the same position would stay there forever
      if (Math.hypot(x, y) < 0.01) [x, y] = [i * 0.1 + 0.5, j * 0.1 + 0.5]
      const distance = Math.hypot(x, y)
      const push = REPULSION / distance ** 3
      addTo(forces[i], x * push, y * push)
      addTo(forces[j], -x * push, -y * push)
    }
}

function addSprings(bodies: readonly Body[], springs: readonly Spring[], forces: readonly Point[]) {
  for (const { from, to } of springs) {
    const [i, j] = [from, to].map((id) => bodies.findIndex((body) => body.id === id)) as [number, number]
    const [source, target] = [bodies[i], bodies[j]]
    if (!source || !target) continue
    const x = target.position.x - source.position.x
    const y = target.position.y - source.position.y
    const distance = Math.max(Math.hypot(x, y), 0.01)
    const pull = ((distance - SPRING_LENGTH) * STIFFNESS) / distance
    addTo(forces[i], x * pull, y * pull)
    addTo(forces[j], -x * pull, -y * pull)
  }
}

function addTo(force: Point | undefined, x: number, y: number) {
  if (!force) return
  force.x += x
  force.y += y
}

export const keepInside = ({ x, y }: Point, { width, height }: Size): Point => ({
  x: Math.min(Math.max(x, EDGE), width - EDGE),
  y: Math.min(Math.max(y, EDGE), height - LOWER_EDGE),
})

/** The force away from a wall that is too close. */
const wallPush = (place: number, length: number) => (place < WALL ? WALL_PUSH : place > length - WALL ? -WALL_PUSH : 0)

/** Moves all agents by one frame. Returns the sum of their speeds. */
export function moveBodies(bodies: readonly Body[], springs: readonly Spring[], size: Size): number {
  const { width, height } = size
  const forces = bodies.map(() => ({ x: 0, y: 0 }))
  addRepulsion(bodies, forces)
  addSprings(bodies, springs, forces)
  let speeds = 0
  for (const [index, body] of bodies.entries()) {
    if (body.pinned) {
      body.velocity = { x: 0, y: 0 }
      continue
    }
    const force = forces[index] ?? { x: 0, y: 0 }
    const homing = body.isCentre ? CENTRING.centre : CENTRING.other
    let x = (body.velocity.x + force.x + (width / 2 - body.position.x) * homing) * DAMPING
    let y = (body.velocity.y + force.y + (height / 2 - body.position.y) * homing) * DAMPING
    const speed = Math.hypot(x, y)
    if (speed > TOP_SPEED) [x, y] = [(x / speed) * TOP_SPEED, (y / speed) * TOP_SPEED]
    const before = body.position
    body.position = keepInside({ x: before.x + x * TIME_STEP, y: before.y + y * TIME_STEP }, size)
    // an agent at the edge doesn't move, even if the others push it
    speeds += Math.hypot(body.position.x - before.x, body.position.y - before.y) / TIME_STEP
    body.velocity = { x: x + wallPush(body.position.x, width), y: y + wallPush(body.position.y, height) }
  }
  return speeds
}

/** Returns the agent under the finger. If there are several, this is the top one. */
export const findBodyAt = <B extends Body>(bodies: readonly B[], { x, y }: Point): B | undefined =>
  bodies.findLast(({ position }) => Math.hypot(position.x - x, position.y - y) <= NEAR)
