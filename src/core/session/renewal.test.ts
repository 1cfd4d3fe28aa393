import { expect, test } from 'vitest'
import { planRenewal } from './renewal'

const OWN = { access: 'a1', refresh: 'r1', userId: '1' }

test.each([
  ['an old token is renewed', OWN, false, 'ask'],
  ['one that was renewed just now is not asked for again', OWN, true, 'networkUnavailable'],
  ['another tab was first', { ...OWN, access: 'a2', refresh: 'r2' }, false, 'refreshed'],
  ['another tab was first, a moment ago', { ...OWN, access: 'a2', refresh: 'r2' }, true, 'refreshed'],
  ['somebody else has signed in', { access: 'b1', refresh: 's1', userId: '2' }, false, 'networkUnavailable'],
  ['somebody has signed out in another tab', {}, false, 'networkUnavailable'],
  ['there is nothing to renew', { userId: '1' }, true, 'invalidSession'],
  ['a token from before there were pairs', { access: 'a1', userId: '1' }, false, 'ask'],
] as const)('%s', (_, stored, isResting, plan) => {
  expect(planRenewal(OWN, stored, isResting)).toBe(plan)
})
