/*
 * Checks which step readSignInAnswer picks if an answer fits several: binding a number comes
 * before choosing an account, and choosing before the tokens.
 */
import { expect, test } from 'vitest'
import { readSignInAnswer } from './signInAnswer'

/**
 * Mixes both spellings of the keys. The numeric id has to come out as the text "7".
 */
const tokens = { access_token: 'a', refreshToken: 'r', user_id: 7 }
/**
 * The text "1" counts as true here, while need_bind_phone needs a real boolean.
 */
const choice = { need_select_account: '1', select_ticket: 't', accounts: [{ user_id: '1' }] }

test.each([
  [
    'a phone number that must be bound',
    { need_bind_phone: true, bind_ticket: ' b ', ...choice },
    { next: 'bindPhone', ticket: 'b' },
  ],
  [
    'a phone number that may be bound later',
    { need_bind_phone: 'true', bind_ticket: 'b', ...tokens },
    { next: 'done' },
  ],
  ['several accounts', { ...choice, ...tokens }, { next: 'chooseAccount', choice: { selectTicket: 't' } }],
  [
    'tokens',
    { ...tokens, logoutCancelled: true },
    { accessToken: 'a', refreshToken: 'r', userId: '7', isRestored: true },
  ],
])('finds the next step of the sign-in after an answer with %s', (_, answer, step) => {
  expect(readSignInAnswer(answer)).toMatchObject(step)
})

// With `true` as the second argument, the same answer that asked for a choice is read for its
// tokens.
test('there is no second choice after an account was chosen, and an incomplete answer is an error', () => {
  expect(readSignInAnswer({ ...choice, ...tokens }, true)).toMatchObject({ next: 'done' })
  expect(() => readSignInAnswer({ ...choice, accounts: [] })).toThrow('账号列表读取失败，请稍后重试')
  expect(() => readSignInAnswer({ user_id: 7 })).toThrow('登录响应缺少访问令牌')
  expect(() => readSignInAnswer('ok')).toThrow('响应数据格式错误')
})
