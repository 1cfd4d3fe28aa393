/*
 * Checks how loose data turns into a bond and how the days since the first meeting are counted.
 */
import { expect, test } from 'vitest'
import { daysKnown, hasBegun, readAgentBond } from './agentBond'

test('a bond is read from texts and fractions; an empty level is 0, and a missing one is 1', () => {
  const bond = readAgentBond({ messageCount: '12', affinity: 12.9, level: null, firstMetAt: '2024-03-05 08:00:00' })
  expect(bond).toMatchObject({ messageCount: 12, affinity: 12, level: 0, firstMetAt: new Date(2024, 2, 5, 8) })
  expect([readAgentBond(undefined).level, hasBegun(readAgentBond([])), hasBegun(bond)]).toEqual([1, false, true])
})

test('the day on which the user met the agent counts as day 1', () => {
  const now = new Date(2026, 2, 7, 12)
  const met = (day: number) => ({ firstMetAt: new Date(2026, 2, day, 12) })
  // The 9th lies after the fixed "now" of 7 March and still gives 1, while a missing date gives 0.
  expect([met(7), met(6), met(9), { firstMetAt: undefined }].map((bond) => daysKnown(bond, now))).toEqual([1, 2, 1, 0])
})
