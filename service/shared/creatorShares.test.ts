/*
 * Follows an author's share from booking to payout, across midnight in China.
 */
import { expect, test } from 'vitest'
import { makeWorld } from '../world/makeWorld'
import { bookShare, settleShares } from './creatorShares'

// The reader pays 2 + 5 = 7, half of which is 3.5, rounded down to 3. The author's own 2 adds
// nothing. At 23:50 nothing is due, at 00:01 the share is paid, and a minute later none is left.
test('an author gets a share of what others pay for chats, once, after midnight in China', () => {
  const evening = Date.parse('2027-01-01T23:30:00+08:00')
  const state = makeWorld(() => evening)
  const agent = [...state.agents.values()].find(({ authorId }) => state.people.has(authorId)) ?? expect.unreachable()
  const author = state.people.get(agent.authorId) ?? expect.unreachable()
  const reader = [...state.people.values()].find((one) => one !== author) ?? expect.unreachable()
  const before = author.purse.energy
  bookShare(state, agent, reader, 2, evening)
  bookShare(state, agent, reader, 5, evening + 60_000)
  bookShare(state, agent, author, 2, evening)
  const settle = (minutes: number) => settleShares(state, author, evening + minutes * 60_000)
  expect([settle(20), settle(31), settle(32)]).toEqual([[], [{ energy: 3, at: evening }], []])
  expect(author.purse.energy).toBe(before + 3)
})
