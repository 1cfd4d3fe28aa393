import { expect, test } from 'vitest'
import { daysKnown, hasBegun, readAgentBond } from './agentBond'

test('figures in odd forms; a level that is there but empty is none', () => {
  const bond = readAgentBond({ messageCount: '12', affinity: 12.9, level: null, firstMetAt: '2024-03-05 08:00:00' })
  expect(bond).toMatchObject({ messageCount: 12, affinity: 12, level: 0, firstMetAt: new Date(2024, 2, 5, 8) })
  expect([readAgentBond(undefined).level, hasBegun(readAgentBond([])), hasBegun(bond)]).toEqual([1, false, true])
})

test('the day they met is the first', () => {
  const now = new Date(2026, 2, 7, 12)
  const met = (day: number) => ({ firstMetAt: new Date(2026, 2, day, 12) })
  expect([met(7), met(6), met(9), { firstMetAt: undefined }].map((bond) => daysKnown(bond, now))).toEqual([1, 2, 1, 0])
})
