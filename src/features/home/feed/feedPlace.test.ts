import { expect, test } from 'vitest'
import { type FeedCard, findPlace, markPlace } from './feedPlace'

const cards = (ids: string, batch = 0) => [...ids].map((agentId) => ({ agentId, batch }) as FeedCard)

const REST = { loading: false, loadingMore: false, moreError: undefined }

test.each([
  ['the card has stayed', 'abcd', 'abcd', {}, 1],
  ['one before it has gone', 'abcd', 'bcd', {}, 0],
  ['one has come back before it', 'bcd', 'abcd', {}, 2],
  ['the card itself has gone', 'abcd', 'acd', {}, 1],
  ['it was the last one', 'ab', 'a', {}, 0],
  ['the page behind the last card stays while it loads', 'a', 'a', { loadingMore: true }, 1],
  ['and while a new batch does that was asked for there', 'a', 'a', { loading: true }, 1],
  ['and while it tells of a failure', 'a', 'a', { moreError: new Error() }, 1],
  ['nothing came after the last card', 'a', 'a', {}, 0],
  ['a further page came', 'a', 'abc', {}, 1],
  ['nothing is left', 'ab', '', {}, 0],
])('%s', (_, before, now, state, index) => {
  const place = markPlace(cards(before), 1)
  expect(findPlace({ ...REST, items: cards(now), ...state }, place)).toBe(index)
})

test('a new batch is seen from the top, though it holds the same card', () => {
  const items = cards('dcba', 1)
  expect(findPlace({ ...REST, items }, markPlace(cards('abcd'), 1))).toBe(0)
})
