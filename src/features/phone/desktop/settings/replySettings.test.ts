/*
 * Tests how the reply style and the reply model are read, changed and kept when the service fails.
 * The tests run against a test service, whose faults refuse requests or lose answers and whose log
 * shows what was sent. Both holders are shared by all tests, so they are reset before each one.
 */
import { beforeEach, expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { replyModel } from './replyModel'
import { readModelSettings, readReplyStyle } from './replyRecords'
import { replyStyle } from './replyStyle'

const kit = runTestService()
beforeEach(() => {
  replyStyle.reset()
  replyModel.reset()
})

// The number 0 and the text 'FALSE ', once trimmed and in lower case, mean off. The text '0' isn't
// 'false', so it means on, and so do null and a missing field.
test.each([
  [{ bracketNarrationEnabled: 0, agentVoiceEnabled: 'FALSE ' }, false, false],
  [{ bracketNarrationEnabled: 2, agentVoiceEnabled: '0' }, true, true],
  [{ bracketNarrationEnabled: null }, true, true],
  [[], true, true],
])(
  'the switches of the reply style are on unless the service clearly turns them off: %j',
  (data, bracketNarrationEnabled, agentVoiceEnabled) => {
    expect(readReplyStyle(data)).toEqual({ bracketNarrationEnabled, agentVoiceEnabled })
  },
)

test('changing a switch leaves the other one as it was, and a refused change is undone', async () => {
  await replyStyle.ensure()
  await replyStyle.change({ agentVoiceEnabled: false })
  // The body has only the changed field, so the service can't overwrite the other one with an old
  // value.
  expect(kit.service.seen.at(-1)?.body).toEqual({ agentVoiceEnabled: false })
  expect(replyStyle.state.get().value).toEqual({ bracketNarrationEnabled: true, agentVoiceEnabled: false })
  // Refuses just one save, so the refresh below reaches the service again.
  kit.service.faults.add({ path: '/deziv/*', method: 'POST', times: 1, refuse: { code: 500 } })
  await expect(replyStyle.change({ bracketNarrationEnabled: false })).rejects.toThrow()
  expect(replyStyle.state.get().value).toEqual({ bracketNarrationEnabled: true, agentVoiceEnabled: false })
  // Reading again shows that the service kept the old style too, not only the app.
  await replyStyle.refresh()
  expect(replyStyle.state.get().value).toEqual({ bracketNarrationEnabled: true, agentVoiceEnabled: false })
})

test("the reply style stays unknown when it can't be loaded and a change fails", async () => {
  // Names no method, so it applies to reading as well as to saving.
  kit.service.faults.add({ path: '/deziv/*', times: 2, refuse: { code: 500 } })
  await replyStyle.ensure()
  await expect(replyStyle.change({ agentVoiceEnabled: false })).rejects.toThrow()
  expect(replyStyle.state.get()).toMatchObject({ loaded: false, value: undefined })
})

test("a changed setting counts as saved even if the service's answer is lost", async () => {
  await Promise.all([replyStyle.ensure(), replyModel.ensure()])
  // Only POST loses its answer. The model can still be read again, which is how `choose` finds out
  // that the change has arrived.
  for (const path of ['/deziv/*', '/sim-phone/*']) kit.service.faults.add({ path, method: 'POST', loseAnswer: true })
  await replyStyle.change({ bracketNarrationEnabled: false })
  expect(replyStyle.state.get().value).toEqual({ bracketNarrationEnabled: false, agentVoiceEnabled: true })
  expect([await replyModel.choose('GEMINI'), replyModel.state.get().value?.selected]).toEqual([true, 'GEMINI'])
})

test('offers only models that the app knows, and takes the selected one as the one in use', () => {
  // OTHER is dropped as unknown. The spaces around DEEPSEEK_V4 are removed before the check, so it
  // stays, and the order of the service is kept.
  const models = [{ id: 'GEMINI' }, { id: 'OTHER' }, { id: ' DEEPSEEK_V4 ' }]
  expect(readModelSettings({ available_models: models, selected_model: 'GEMINI' })).toEqual({
    models: ['GEMINI', 'DEEPSEEK_V4'],
    selected: 'GEMINI',
    effective: 'GEMINI',
  })
  // With no data, the selected model falls back to DEEPSEEK_V4, and the effective one falls back
  // to the selected one.
  expect(readModelSettings({})).toEqual({ models: [], selected: 'DEEPSEEK_V4', effective: 'DEEPSEEK_V4' })
})

test('when the service refuses a model, the previous one stays selected', async () => {
  await replyModel.ensure()
  kit.service.faults.add({ path: '/sim-phone/*', times: 1, refuse: { code: 400, message: '暂时不可用' } })
  await expect(replyModel.choose('GEMINI')).rejects.toThrow('暂时不可用')
  // `isSaving` has to be false again after a failure, or each later choice would return false
  // without saving.
  expect([replyModel.state.get().value?.selected, replyModel.isSaving.get()]).toEqual(['DEEPSEEK_V4', false])
  // The fault is used up, so the first call changes the model. The second finds it already
  // selected and returns false.
  expect([await replyModel.choose('GEMINI'), await replyModel.choose('GEMINI')]).toEqual([true, false])
  expect(replyModel.state.get().value).toMatchObject({ selected: 'GEMINI', effective: 'GEMINI' })
})
