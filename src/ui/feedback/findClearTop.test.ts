import { expect, test } from 'vitest'
import { findClearTop, HINDRANCE } from './findClearTop'

/** A screen of 568 pixels with elements between the given heights, and how bad it would be to cover each of them. */
const over =
  (...things: [from: number, to: number, hindrance: number][]) =>
  (y: number) =>
    Math.max(0, ...things.filter(([from, to]) => y >= from && y < to).map(([, , hindrance]) => hindrance))

const { words, control, inUse } = HINDRANCE

test('a message moves above buttons and text, and covers the least important ones if there is no room', () => {
  const topOver = (...things: [number, number, number][]) => findClearTop(388, 40, over(...things))
  expect(topOver()).toBe(388)
  expect(topOver([440, 568, control])).toBe(388)
  // a button, and the question above it
  const lifted = topOver([400, 450, control], [300, 380, words])
  expect(lifted).toBeLessThanOrEqual(260)
  expect(lifted).toBeGreaterThan(240)
  // a page full of words, with a button that was just pressed
  expect(topOver([0, 568, words], [400, 450, control])).toBeLessThanOrEqual(360)
  // a board full of buttons
  expect(topOver([0, 568, control])).toBe(388)
  expect(topOver([0, 568, control], [400, 450, inUse])).toBeLessThanOrEqual(360)
})
