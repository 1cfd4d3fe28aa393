/*
 * Exercises the settings' parsers and holders against a test service, without drawing a sheet.
 * Tests inject refusals through `faults`, then compare the holder's state with the PUT bodies that
 * the service has seen. Their request counts rely on each test starting with no recorded requests.
 */
import { expect, test, vi } from 'vitest'
import { runTestService } from '@/core/testKit'
import { snackSlot } from '@/ui/feedback/slots'
import { createCompanionRows } from './companionRows'
import { describeGreetings, parseCompanionSetting } from './companionSetting'
import { createGreetings } from './greetings'
import { createProactive } from './proactive'
import { parseProactiveSetting, proactiveSummary } from './proactiveSetting'

const app = runTestService()
const AGENT = '10001'

const openGreetings = (onSaved = vi.fn()) =>
  createGreetings({ agentId: AGENT, scope: 'ORDINARY', setting: parseCompanionSetting({}), onSaved })
/**
 * Leaves out GET requests, such as the one that createProactive sends to learn the current
 * frequency before it saves.
 */
const changes = () => app.service.seen.filter(({ method }) => method === 'PUT').map(({ body }) => body)

test('reads settings with the field names of all versions of the service', () => {
  // The text 'null' counts as a missing time and gives the default 22:30.
  const setting = parseCompanionSetting({ morning_enabled: 'TRUE', night_enabled: 1, night_time: 'null', real_time: 0 })
  expect(setting).toMatchObject({ morningEnabled: true, nightEnabled: true, realTime: false, energyPerGreeting: 2 })
  expect(describeGreetings(setting)).toBe('早安 08:00 · 晚安 22:30')
  expect(describeGreetings(parseCompanionSetting(null))).toBe('未开启 · 到点由 ta 主动问候你')
  // An unknown code is kept in upper case, but its label is borrowed from BALANCED, hence "每天约 2
  // 次" for 'weekly'.
  const weekly = parseProactiveSetting({ enabled: true, frequency_code: 'weekly', energy_per_message: '3' })
  expect([weekly.frequencyCode, proactiveSummary(weekly)]).toEqual(['WEEKLY', '每天约 2 次 · 3 能量/条'])
  expect(proactiveSummary(parseProactiveSetting({ paused_reason: '能量不足' }))).toBe('能量不足')
})

test('settings that fail to load can be loaded again, and two quick changes send one request', async () => {
  const rows = createCompanionRows(AGENT)
  // `times: 1` lets the second load succeed, and with an empty message the error shows the
  // fallback text given to raisingCall.
  app.service.faults.add({ path: '/chat/proactive/setting', times: 1, refuse: { code: 500, message: '' } })
  await rows.load()
  expect(rows.state.get()).toMatchObject({ loading: false, loadError: '主动消息设置加载失败' })
  await rows.load()
  // Both calls start before an answer can arrive. The first sets `saving` at once, so the second
  // is dropped and `true` is what remains.
  await Promise.all([rows.setRealTime(true), rows.setRealTime(false)])
  expect(rows.state.get()).toMatchObject({ companion: { realTime: true }, saving: false, loadError: undefined })
  expect(changes()).toEqual([{ real_time: true, scope: 'ORDINARY', model_id: AGENT }])
})

test('greetings are saved one change at a time, and only for times between 05:00 and 23:30', async () => {
  const onSaved = vi.fn()
  const greetings = openGreetings(onSaved)
  await Promise.all([greetings.setEnabled('morning', true), greetings.setEnabled('night', true)])
  expect(greetings.state.get()).toMatchObject({ setting: { morningEnabled: true, nightEnabled: false } })
  // One minute outside either end of the range, whose ends are themselves allowed.
  for (const time of ['04:59', '23:31']) {
    await greetings.setTime('night', time)
    expect(greetings.state.get().errorText).toBe('问候时间要在 05:00 到 23:30 之间')
  }
  // 22:30 is already the default, so this sends nothing. 23:30 is saved and clears the error left
  // by the refusals; with the morning switch that makes two saves.
  await greetings.setTime('night', '22:30')
  await greetings.setTime('night', '23:30')
  expect(greetings.state.get()).toMatchObject({ setting: { nightTime: '23:30' }, errorText: undefined })
  expect([onSaved.mock.calls.length, changes().length]).toEqual([2, 2])
})

test('a failed save keeps the old value, and the reason is shown on the page if the sheet is closed', async () => {
  snackSlot.clear()
  const greetings = openGreetings()
  // Without `times`, the refusal also applies to the second save below.
  app.service.faults.add({ path: '/chat/companion/setting', refuse: { code: 500, message: '稍后再来' } })
  await greetings.setEnabled('morning', true)
  expect(greetings.state.get()).toMatchObject({ setting: { morningEnabled: false }, errorText: '稍后再来' })
  expect(snackSlot.get()).toBeUndefined()
  // The sheet is closed while the request is under way. `isClosed` is read when the failure
  // arrives, so the text goes to the page's snack instead of `errorText`.
  const saving = greetings.setEnabled('morning', true)
  greetings.close()
  await saving
  expect(snackSlot.get()?.text).toBe('稍后再来')
})

test('messages that cost energy are turned on only after the user has confirmed', async () => {
  // Read anew at each question, so the same holder can first be declined and later confirmed.
  let answer = false
  const proactive = createProactive({
    agentId: AGENT,
    setting: parseProactiveSetting({}),
    onSaved: vi.fn(),
    confirmOn: async () => answer,
  })
  // The setting is still off, so choosing a frequency sends nothing, and the next call stops at
  // the declined question.
  await proactive.selectFrequency('CLOSE')
  await proactive.setEnabled(true)
  expect(changes()).toEqual([])
  answer = true
  await proactive.setEnabled(true)
  // BALANCED is the current code, so no request follows. The two counted below are turning on and
  // choosing CLOSE.
  await proactive.selectFrequency('BALANCED')
  await proactive.selectFrequency('CLOSE')
  expect(proactive.state.get().setting).toMatchObject({ enabled: true, frequencyLabel: '每天约 4 次' })
  expect(changes()).toHaveLength(2)
})
