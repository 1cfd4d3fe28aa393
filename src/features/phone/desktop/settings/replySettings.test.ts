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

test.each([
  [{ bracketNarrationEnabled: 0, agentVoiceEnabled: 'FALSE ' }, false, false],
  [{ bracketNarrationEnabled: 2, agentVoiceEnabled: '0' }, true, true],
  [{ bracketNarrationEnabled: null }, true, true],
  [[], true, true],
])('a reply style is on unless it clearly says no: %j', (data, bracketNarrationEnabled, agentVoiceEnabled) => {
  expect(readReplyStyle(data)).toEqual({ bracketNarrationEnabled, agentVoiceEnabled })
})

test('only the changed switch is sent, and it goes back when the service refuses', async () => {
  await replyStyle.ensure()
  await replyStyle.change({ agentVoiceEnabled: false })
  expect(replyStyle.state.get().value).toEqual({ bracketNarrationEnabled: true, agentVoiceEnabled: false })
  kit.service.faults.add({ path: '/deziv/*', method: 'POST', times: 1, refuse: { code: 500 } })
  await expect(replyStyle.change({ bracketNarrationEnabled: false })).rejects.toThrow()
  expect(replyStyle.state.get().value).toEqual({ bracketNarrationEnabled: true, agentVoiceEnabled: false })
  await replyStyle.refresh()
  expect(replyStyle.state.get().value).toEqual({ bracketNarrationEnabled: true, agentVoiceEnabled: false })
})

test('a style that was never read stays unknown when a change fails', async () => {
  kit.service.faults.add({ path: '/deziv/*', times: 2, refuse: { code: 500 } })
  await replyStyle.ensure()
  await expect(replyStyle.change({ agentVoiceEnabled: false })).rejects.toThrow()
  expect(replyStyle.state.get()).toMatchObject({ loaded: false, value: undefined })
})

test('when answers are lost, the service tells what was saved', async () => {
  await Promise.all([replyStyle.ensure(), replyModel.ensure()])
  for (const path of ['/deziv/*', '/sim-phone/*']) kit.service.faults.add({ path, method: 'POST', loseAnswer: true })
  await replyStyle.change({ bracketNarrationEnabled: false })
  expect(replyStyle.state.get().value).toEqual({ bracketNarrationEnabled: false, agentVoiceEnabled: true })
  expect([await replyModel.choose('GEMINI'), replyModel.state.get().value?.selected]).toEqual([true, 'GEMINI'])
})

test('only known models are offered, and what is chosen counts as in use', () => {
  const models = [{ id: 'GEMINI' }, { id: 'OTHER' }, { id: ' DEEPSEEK_V4 ' }]
  expect(readModelSettings({ available_models: models, selected_model: 'GEMINI' })).toEqual({
    models: ['GEMINI', 'DEEPSEEK_V4'],
    selected: 'GEMINI',
    effective: 'GEMINI',
  })
  expect(readModelSettings({})).toEqual({ models: [], selected: 'DEEPSEEK_V4', effective: 'DEEPSEEK_V4' })
})

test('a refused model leaves the old mark', async () => {
  await replyModel.ensure()
  kit.service.faults.add({ path: '/sim-phone/*', times: 1, refuse: { code: 400, message: '暂时不可用' } })
  await expect(replyModel.choose('GEMINI')).rejects.toThrow('暂时不可用')
  expect([replyModel.state.get().value?.selected, replyModel.isSaving.get()]).toEqual(['DEEPSEEK_V4', false])
  expect([await replyModel.choose('GEMINI'), await replyModel.choose('GEMINI')]).toEqual([true, false])
  expect(replyModel.state.get().value).toMatchObject({ selected: 'GEMINI', effective: 'GEMINI' })
})
