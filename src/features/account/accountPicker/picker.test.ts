/*
 * Drives the picker without any interface: a plain object stands for the page, and the notices and
 * closings are recorded in arrays. The cases cover repeated taps, expiry by the clock, refusals by
 * the service, and an attempt whose answer got lost.
 */
import { expect, test } from 'vitest'
import type { AccountCandidate, PendingAccountChoice } from '@/core/accounts'
import { ApiException, RequestFailure } from '@/core/api'
import { createAccountPicker } from './picker'

const account = { userId: '1', userName: '小舟' } as AccountCandidate

/**
 * 10 minutes ago is already expired, while 9 is still in time, so the tests can choose either side
 * of the limit.
 */
const choiceFrom = (minutesAgo: number): PendingAccountChoice => ({
  selectTicket: 't',
  purpose: 'login',
  candidates: [account],
  createdAt: new Date(Date.now() - minutesAgo * 60_000),
})

function openPicker(onSelect: () => Promise<string>, choice = choiceFrom(0)) {
  const told: string[] = []
  const closed: unknown[] = []
  let calls = 0
  const picker = createAccountPicker(
    { alive: true, close: (result) => closed.push(result) },
    choice,
    () => {
      calls++
      return onSelect()
    },
    {
      tellBanned: async (_, message) => told.push(message),
      tellExpired: async () => told.push('expired'),
    },
  )
  // `calls` is handed out through a function because a plain number would be copied here and stay
  // at 0.
  return { picker, told, closed, countCalls: () => calls }
}

test('several taps select an account once', async () => {
  const { picker, closed, countCalls } = openPicker(async () => 'tokens')
  // The second tap comes while the first is still running, the third after the page was closed
  // with a result. Neither may call `onSelect` again.
  await Promise.all([picker.select(account), picker.select(account)])
  await picker.select(account)
  expect([closed, countCalls()]).toEqual([[{ expired: false, value: 'tokens' }], 1])
})

test('an account is not selected with an expired ticket', async () => {
  const { picker, told, closed, countCalls } = openPicker(async () => 'tokens', choiceFrom(10))
  await picker.select(account)
  expect([told, closed, countCalls()]).toEqual([['expired'], [{ expired: true, isUnheard: false }], 0])
})

// The code alone doesn't decide. The 401 here names a ban and leaves the page open for another
// account, while the 403 about the ticket closes it. A 500 isn't taken for an expiry even though
// its message sounds like one, and its text is replaced by a general one; the 400 shows its own
// message.
test.each([
  [401, '账号已被封禁', { told: ['账号已被封禁'], closed: 0, errorText: undefined }],
  [410, '再来一次', { told: ['expired'], closed: 1, errorText: undefined }],
  [403, '选择凭证无效', { told: ['expired'], closed: 1, errorText: undefined }],
  [500, '凭证已失效', { told: [], closed: 0, errorText: '登录失败，请稍后重试' }],
  [400, '这个账号正在注销', { told: [], closed: 0, errorText: '这个账号正在注销' }],
])('handles a refusal with code %i and message "%s"', async (code, message, expected) => {
  const { picker, told, closed } = openPicker(() => Promise.reject(new ApiException(message, code)))
  await picker.select(account)
  expect({ told, closed: closed.length, errorText: picker.state.get().errorText }).toEqual(expected)
  // After any of these refusals the selection must be over, or the page would keep its rows and
  // the way back locked.
  expect(picker.state.get().selectingUserId).toBeUndefined()
})

// Both pickers get the same choice, the one thing that links them, so the memory of the lost
// attempt has to outlive the first picker. The second closes without a notice and leaves it to its
// opener to explain, by `isUnheard`, that the first attempt may have worked.
test('a ticket that was used by an unanswered attempt is not reported as expired, even in a new picker', async () => {
  const choice = choiceFrom(9)
  const lost = openPicker(() => Promise.reject(new RequestFailure('connection')), choice)
  await lost.picker.select(account)
  expect([lost.closed, lost.picker.state.get().errorText]).toEqual([[], '网络连接失败'])
  const { picker, told, closed } = openPicker(() => Promise.reject(new ApiException('选择凭证已过期', 401)), choice)
  await picker.select(account)
  expect([told, closed]).toEqual([[], [{ expired: true, isUnheard: true }]])
})
