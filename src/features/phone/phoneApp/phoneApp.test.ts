/*
 * Tests the wording of calls and times, and `createPhoneApp` against the service started by
 * `runTestService`. Its `openCall` is replaced by a function that resolves at once, as if the call
 * page had closed immediately, so `phone.call` goes straight on to reloading the lists. Calls are
 * put into the service either directly with `noteCall` or by starting and ending them through the
 * API.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { apiPost } from '@/core/api'
import { runTestService } from '@/core/testKit'
import { openTestPage } from '@/core/testPage'
import { endedCalls, phoneTimeLabel, readPhoneTime } from '@/shared/phoneContacts'
import { hideSnack } from '@/ui/feedback'
import { snackSlot } from '@/ui/feedback/slots'
import { createPhoneApp } from './phoneApp'
import { callDurationLabel, describeCall, readPhoneCall } from './phoneCall'

const app = runTestService()
// A message left by one test would otherwise be found in `snackSlot` by the next.
afterEach(hideSnack)

test('describes a call by its number and duration, or as not connected', () => {
  expect([0, 59, 60, 61, 125].map(callDurationLabel)).toEqual(['少于1分钟', '59秒', '1分钟', '1分1秒', '2分5秒'])
  const words = (fields: object) => describeCall(readPhoneCall({ phone_number: '12900000001', ...fields }))
  expect(words({ durationSeconds: '61' })).toBe('12900000001 · 1分1秒')
  // There is no duration, but an answer time is enough to count as connected.
  expect(words({ answer_time: '2026-05-01T08:00:00' })).toBe('12900000001 · 少于1分钟')
  expect(words({ durationSeconds: 0 })).toBe('未接通 · 12900000001')
  expect(words({ durationSeconds: 9, phone_number: '' })).toBe('语音通话 · 9秒')
  expect(words({ phone_number: '' })).toBe('未接通')
})

test('formats times by calendar day, without converting their time zone', () => {
  // Five past midnight on New Year's Day: 23:59 is already yesterday although only six minutes
  // have passed, and 30 December needs its year.
  const now = new Date(2026, 0, 1, 0, 5)
  const label = (time: unknown) => phoneTimeLabel(readPhoneTime({ time }, ['time']), now)
  expect(
    [
      '2026-01-01T00:01:00Z',
      '2025-12-31T23:59:00-11:00',
      '2025-12-30 08:00:00',
      '2026-02-03T01:00:00+0800',
      'bald',
    ].map(label),
  ).toEqual(['00:01', '昨天', '2025/12/30', '2月3日', ''])
})

test("a double tap calls a number once, with the contact's name, and the list of calls is updated", async () => {
  const openCall = vi.fn(async (_call: object) => {})
  const phone = createPhoneApp(openTestPage(), openCall)
  await phone.lists.refresh()
  const [contact] = phone.lists.state.get().value?.contacts ?? []
  const number = contact?.phoneNumber ?? ''
  for (const wrong of ['1290001000', '23800000001', '']) {
    await phone.call(wrong)
    expect(snackSlot.get()?.text).toBe('请输入1开头的11位手机号')
    hideSnack()
  }
  // Takes the place of the call that the fake `openCall` doesn't make. `lists` isn't reloaded
  // here, so `before` is still the old count.
  app.service.state.phone.noteCall({
    userId: '20001',
    agent: app.service.state.phone.friendsOf('20001')[0]?.agent ?? expect.unreachable(),
    isIncoming: false,
    startedAt: Date.now() + 1000,
    endedAt: Date.now() + 2000,
  })
  const before = phone.lists.state.get().value?.calls.length ?? 0
  // The first call sets `dialing` before it waits, so the second returns without opening anything.
  // The blanks around the number are dropped.
  await Promise.all([phone.call(` ${number} `), phone.call(number)])
  expect(openCall.mock.calls).toEqual([
    [{ phone_number: number, display_name: contact?.name, avatar_url: contact?.avatarUrl }],
  ])
  expect(phone.lists.state.get().value?.calls).toHaveLength(before + 1)
  await phone.call('13800000009')
  expect(openCall).toHaveBeenLastCalledWith({ phone_number: '13800000009' })

  // Twelve keys are typed and eleven kept: the last 0 is dropped.
  for (const digit of '123456789*00') phone.type(digit)
  expect(phone.typed.get()).toBe('123456789*0')
})

test('the first load fails if one list fails, but a later one keeps what is shown', async () => {
  const phone = createPhoneApp(openTestPage(), async () => {})
  const fail = () => app.service.faults.add({ path: '/sim-phone/calls', times: 1, refuse: { code: 500, message: '' } })
  fail()
  await phone.refresh()
  // Nothing has been loaded yet, so `refresh` leaves the failure to the page's `UnloadedView` and
  // shows no message.
  expect([phone.lists.state.get().loaded, snackSlot.get()]).toEqual([false, undefined])
  await phone.refresh()
  fail()
  await phone.refresh()
  expect([phone.lists.state.get().value?.calls.length, snackSlot.get()?.text]).toEqual([5, '通话记录加载失败'])
})

test("the list of calls contains those from all of the phone's apps, but none from outside the phone", async () => {
  const phone = createPhoneApp(openTestPage(), async () => {})
  const countCalls = async () => {
    await phone.lists.refresh()
    return phone.lists.state.get().value?.calls.length ?? 0
  }
  const call = async (callScene: string) => {
    const { data } = await apiPost('/deziv/call/start', { body: { modelId: '10001', callScene } })
    await apiPost('/deziv/call/end', { body: { callId: (data as { callId: string }).callId, reason: 'USER_HANGUP' } })
  }
  const before = await countCalls()
  const counts = []
  for (const scene of ['PHONE', 'QQ', 'STANDARD']) {
    await call(scene)
    counts.push((await countCalls()) - before)
  }
  // The counts add up: PHONE makes 1, QQ makes 2, and STANDARD leaves it at 2.
  expect(counts).toEqual([1, 2, 2])
  // the service only learns that a call has ended when the user is already back
  await call('PHONE')
  endedCalls.set((calls) => calls + 1)
  // Polled, because the watcher starts the reload without anyone waiting for it. The 3 are the two
  // counted above and the last PHONE call.
  await expect.poll(() => phone.lists.state.get().value?.calls.length).toBe(before + 3)
})
