import { expect, test } from 'vitest'
import { endsSession, planRenewal } from './renewal'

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

test.each([
  ['a refusal of the service ends the session', 401, {}, { message: '账号已被封禁' }, true],
  ['an error of the service does not end it', 500, {}, {}, false],
  ['the web page of a firewall does not end it', 403, {}, '\n<html>', false],
  ['a refused signature does not end it', 403, { 'x-sign-error': 'key' }, {}, false],
])('%s', (_, status, headers, body, isOver) => {
  expect(endsSession({ status, headers: new Headers(headers), body })).toBe(isOver)
})
