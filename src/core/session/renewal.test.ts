import { expect, test } from 'vitest'
import { planRenewal } from './renewal'

const OWN = { access: 'a1', refresh: 'r1', userId: '1' }

test.each([
  ['an old token is renewed', OWN, false, 'ask'],
  ['a token that was renewed just now is not renewed again', OWN, true, 'networkUnavailable'],
  ['a token that another tab has renewed is used', { ...OWN, access: 'a2', refresh: 'r2' }, false, 'refreshed'],
  ['a token that another tab has renewed just now is used', { ...OWN, access: 'a2', refresh: 'r2' }, true, 'refreshed'],
  [
    'nothing is renewed after another user has signed in',
    { access: 'b1', refresh: 's1', userId: '2' },
    false,
    'networkUnavailable',
  ],
  ['nothing is renewed after the user has signed out in another tab', {}, false, 'networkUnavailable'],
  ['a session without tokens is invalid', { userId: '1' }, true, 'invalidSession'],
  ['an access token without a refresh token is renewed', { access: 'a1', userId: '1' }, false, 'ask'],
] as const)('%s', (_, stored, isResting, plan) => {
  expect(planRenewal(OWN, stored, isResting)).toBe(plan)
})
