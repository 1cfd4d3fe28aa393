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

test.each([1, 3, 5, 20])('%i linked agents come to rest, all of them in the picture and none on another', (count) => {
  const bodies = makeBodies(count)
  placeInRing(bodies, SIZE)
  let frames = 0
  while (moveBodies(bodies, linkAll(bodies), SIZE) >= 0.35) expect(++frames).toBeLessThan(600)
  for (const { position, id } of bodies) {
    expect(position.x > 20 && position.x < 338 && position.y > 20 && position.y < 280).toBe(true)
    expect(bodies.filter((other) => findBodyAt([other], position)).map((other) => other.id)).toEqual([id])
  }
})

test('two at the same place part; one under the finger stays, and a relation to nobody does nothing', () => {
  const bodies = makeBodies(3)
  const [held] = bodies as [Body, Body, Body]
  held.pinned = true
  for (let frame = 0; frame < 100; frame++) moveBodies(bodies, [{ from: '0', to: 'gone' }], SIZE)
  expect(held.position).toEqual({ x: 0, y: 0 })
  expect(new Set(bodies.map(({ position }) => `${position.x},${position.y}`)).size).toBe(3)
})

test('of two under the finger the later one is meant', () => {
  const bodies = makeBodies(2)
  expect([findBodyAt(bodies, { x: 34, y: 0 })?.id, findBodyAt(bodies, { x: 35, y: 0 })]).toEqual(['1', undefined])
})
