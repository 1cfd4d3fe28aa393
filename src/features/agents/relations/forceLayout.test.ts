/*
 * Checks the layout by running it without a canvas. Bodies are made at one shared point,
 * moveBodies is called frame by frame on the same objects, and the tests then read the positions
 * it left there. findBodyAt serves both as a subject and as the measure of whether two agents
 * cover one another.
 */
import { expect, test } from 'vitest'
import { type Body, findBodyAt, moveBodies, placeInRing } from './forceLayout'

const SIZE = { width: 358, height: 300 }

const makeBodies = (count: number): Body[] =>
  Array.from({ length: count }, (_, id) => ({
    id: String(id),
    isCentre: id === 0,
    position: { x: 0, y: 0 },
    velocity: { x: 0, y: 0 },
    pinned: false,
  }))

const linkAll = (bodies: readonly Body[]) => bodies.slice(1).map(({ id }) => ({ from: '0', to: id }))

test.each([1, 3, 5, 20])('%i linked agents come to rest inside the picture, without covering one another', (count) => {
  const bodies = makeBodies(count)
  placeInRing(bodies, SIZE)
  let frames = 0
  while (moveBodies(bodies, linkAll(bodies), SIZE) >= 0.35) expect(++frames).toBeLessThan(600)
  for (const { position, id } of bodies) {
    // keepInside limits x to 32–326 and y to 32–250 here, so these bounds leave some room.
    expect(position.x > 20 && position.x < 338 && position.y > 20 && position.y < 280).toBe(true)
    expect(bodies.filter((other) => findBodyAt([other], position)).map((other) => other.id)).toEqual([id])
  }
})

test('agents at the same position move apart, a dragged one stays, and links to missing agents are ignored', () => {
  const bodies = makeBodies(3)
  const [held] = bodies as [Body, Body, Body]
  held.pinned = true
  for (let frame = 0; frame < 100; frame++) moveBodies(bodies, [{ from: '0', to: 'gone' }], SIZE)
  expect(held.position).toEqual({ x: 0, y: 0 })
  // At equal positions the push comes from the indexes: bodies 1 and 2 use (0.6, 0.7) and get
  // opposite forces.
  expect(new Set(bodies.map(({ position }) => `${position.x},${position.y}`)).size).toBe(3)
})

test('a touch selects the last of several overlapping agents, and none that is over 34 pixels away', () => {
  const bodies = makeBodies(2)
  expect([findBodyAt(bodies, { x: 34, y: 0 })?.id, findBodyAt(bodies, { x: 35, y: 0 })]).toEqual(['1', undefined])
})
