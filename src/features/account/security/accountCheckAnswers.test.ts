/*
 * Checks how the loosely shaped answers of the account check, the password change and the masked
 * account are read, along with the rules for a new password and the texts for failed requests. The
 * readers are called directly with sample answers. Only the failure texts go through the test
 * service, because they need the errors that a real request throws.
 */
import { expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import {
  accountCheckErrorText,
  readAccountCheckResult,
  readMaskedAccount,
  readPasswordChangeResult,
  validateNewPassword,
} from './accountCheckAnswers'
import { checkAccount } from './api'

const app = runTestService()
/**
 * Repeats a text that `accountCheckAnswers.ts` doesn't export, so both places must change
 * together.
 */
const PASSED = '账号核查通过'

// The order of the rules matters here. In `{ success: 'maybe', ok: 1 }`, "maybe" is no clear
// answer, so `ok` decides and the check passes. In `{ verified: 'no', code: 200 }`, the flag is
// clear and the code is no longer looked at, so it fails.
test.each([
  [' SUCCESS ', { passed: true, token: '', message: PASSED }],
  [{ result: 'error' }, { passed: false, token: '', message: '账号核查失败' }],
  [{ data: '{"status":"success","verify_token":"t"}' }, { passed: true, token: 't', message: PASSED }],
  [
    { status: 'error', msg: '账号不匹配' },
    { passed: false, token: '', message: '账号不匹配' },
  ],
  [
    { code: '200', msg: 'ok', token: null },
    { passed: true, token: '', message: 'ok' },
  ],
  [
    { success: 'maybe', ok: 1 },
    { passed: true, token: '', message: '' },
  ],
  [
    { verified: 'no', code: 200, message: 'NULL' },
    { passed: false, token: '', message: '' },
  ],
  [true, { passed: true, token: '', message: '' }],
  ['{broken', { passed: false, token: '', message: '接口返回为空' }],
  [undefined, { passed: false, token: '', message: '接口返回为空' }],
])('reads the result of an account check from %j', (answer, result) => {
  expect(readAccountCheckResult(answer)).toEqual(result)
})

// No answer at all counts as a success, unlike in the account check. With `code: 500` there is
// neither a bare word nor a flag, so the code decides, and only 0 and 200 pass.
test.each([
  [undefined, { success: true, message: '' }],
  ['success', { success: true, message: '' }],
  ['error', { success: false, message: '' }],
  [{ data: ' Error ' }, { success: false, message: '' }],
  [false, { success: false, message: '' }],
  [
    { updated: 'yes', message: '好' },
    { success: true, message: '好' },
  ],
  [
    { code: 500, error: '太频繁' },
    { success: false, message: '太频繁' },
  ],
])('reads the result of a password change from %j', (answer, result) => {
  expect(readPasswordChangeResult(answer)).toEqual(result)
})

// The text "null" counts as a missing name, so the search goes on in `result`. There, "a**b" isn't
// JSON and is returned as it stands.
test.each([
  [' lt****10 ', 'lt****10'],
  ['{"data":{"encrypt_account":"lt****10"}}', 'lt****10'],
  [{ maskedAccount: 'null', result: 'a**b' }, 'a**b'],
  [{ account: '' }, ''],
  [42, ''],
])('reads the masked account from %j', (answer, account) => {
  expect(readMaskedAccount(answer)).toBe(account)
})

test('a new password needs 6 to 32 characters without spaces', () => {
  // "abc def" has 7 characters and passes both length checks, so it reaches the one for spaces.
  expect(['', '12345', 'x'.repeat(33), 'abc def', 'abc123'].map(validateNewPassword)).toEqual([
    '请输入新密码',
    '密码至少 6 位',
    '密码不能超过 32 位',
    '密码不能包含空格',
    undefined,
  ])
})

// A refusal without a message falls back to the general text, and a lost answer to the one for
// connection failures.
test.each([
  [{ refuse: { code: 429, status: 429, message: '操作太频繁' } }, '操作太频繁'],
  [{ refuse: { code: 500, status: 500, message: '' } }, '请求失败，请稍后重试'],
  [{ loseAnswer: true }, '网络连接失败，请检查网络'],
])('shows the reason if an account check fails with %j', async (fault, text) => {
  app.service.faults.add({ path: '/user/verifyAccount', ...fault })
  expect(accountCheckErrorText(await checkAccount('lt1').catch((error) => error))).toBe(text)
})
