/*
 * Checks how a marked position carries over from one list of cards to the next. The table gives
 * the ids before and after, overrides for the loading state and the expected index. The mark is
 * made at index 1, which is the page after the last card when the list before is just 'a'.
 */
import { expect, test } from 'vitest'
import { type FeedCard, findPlace, markPlace } from './feedPlace'

/**
 * One card for each character; the cast is enough because the place functions read only agentId
 * and batch.
 */
const cards = (ids: string, batch = 0) => [...ids].map((agentId) => ({ agentId, batch }) as FeedCard)

const REST = { loading: false, loadingMore: false, moreError: undefined }

test.each([
  ['the position stays if the cards are the same', 'abcd', 'abcd', {}, 1],
  ['the position follows the card if one before it disappears', 'abcd', 'bcd', {}, 0],
  ['the position follows the card if one before it comes back', 'bcd', 'abcd', {}, 2],
  ['the next card takes the place of one that disappears', 'abcd', 'acd', {}, 1],
  ['the previous card is shown if the last one disappears', 'ab', 'a', {}, 0],
  ['the page after the last card stays while more cards are loading', 'a', 'a', { loadingMore: true }, 1],
  ['the page after the last card stays while a new batch is loading', 'a', 'a', { loading: true }, 1],
  ['the page after the last card stays while it shows an error', 'a', 'a', { moreError: new Error() }, 1],
  ['the last card is shown again if no more cards come', 'a', 'a', {}, 0],
  ['the first new card takes the place of the page after the last card', 'a', 'abc', {}, 1],
  ['the position is 0 if no cards are left', 'ab', '', {}, 0],
])('%s', (_, before, now, state, index) => {
  const place = markPlace(cards(before), 1)
  expect(findPlace({ ...REST, items: cards(now), ...state }, place)).toBe(index)
})

test('a new batch starts at the first card, even if it contains the current one', () => {
  // 'b' is now at index 2, but the batches differ, so findPlace returns 0 without searching for
  // it.
  const items = cards('dcba', 1)
  expect(findPlace({ ...REST, items }, markPlace(cards('abcd'), 1))).toBe(0)
})
