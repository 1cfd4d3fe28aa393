/*
 * Checks how a touch becomes a card index, and that one swipe toggles no card twice until `begin`
 * starts another.
 */
import { expect, test } from 'vitest'
import { createStroke, findCardAt } from './handStroke'

// With 17 cards in 332 pixels a strip is (332 - 54) / 16 = 17.375 wide, so 17 is still on card 0
// and 18 on card 1. At 330 the division gives 18, which is capped at 16.
test.each([
  // a finger next to the hand, on the first strip, and on the last card, which is completely visible
  { x: -1, width: 332, count: 17, card: undefined },
  { x: 17, width: 332, count: 17, card: 0 },
  { x: 18, width: 332, count: 17, card: 1 },
  { x: 330, width: 332, count: 17, card: 16 },
  { x: 333, width: 332, count: 17, card: undefined },
  { x: 40, width: 54, count: 1, card: 0 },
  { x: 0, width: 0, count: 0, card: undefined },
])('in a hand of $count cards and $width pixels, a touch at $x is on card $card', ({ x, width, count, card }) => {
  expect(findCardAt(x, width, count)).toBe(card)
})

test('a swipe toggles each card once, including the cards that a quick finger skips', () => {
  const toggled: number[] = []
  const stroke = createStroke((place) => toggled.push(place))
  stroke.begin()
  for (const place of [2, 5, undefined, 3, 2]) stroke.touch(place)
  expect(toggled).toEqual([2, 3, 4, 5])
  stroke.begin()
  stroke.touch(3)
  expect(toggled).toEqual([2, 3, 4, 5, 3])
})
