/*
 * Runs `editArchivePersona` against the test service, with the sheet replaced by a mock. Prepared
 * answers are used up by one request each, and the result is read from the toast slot.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { runTestService } from '@/core/testKit'
import { toastSlot } from '@/ui/feedback/slots'
import { editArchivePersona } from './archivePersona'
import { openSavePersonaSheet } from './SavePersonaSheet'

vi.mock('./SavePersonaSheet')
const app = runTestService()
beforeEach(() => {
  // The second test expects that the sheet was never opened, so calls from the first must not
  // remain.
  vi.mocked(openSavePersonaSheet).mockReset()
  toastSlot.clear()
})

/**
 * With code 200, `refuse` delivers `data` as a normal answer.
 */
const answer = (path: string, data: unknown) => app.service.faults.add({ path, times: 1, refuse: { code: 200, data } })
const said = () => toastSlot.get()?.text

test('the user can give the open archive its own persona', async () => {
  answer('/chat/archive/list', [
    { id: 1, name: '旧的' },
    { id: 2, name: '雨夜', is_active: true, persona_custom: 1, persona_name: '侦探' },
  ])
  answer('/chat/archive/persona', null)
  // Stands for a user who changes the sex and saves at once.
  vi.mocked(openSavePersonaSheet).mockImplementation(({ initial, onSave }) => onSave({ ...initial, sex: 'male' }))
  expect(await editArchivePersona({ alive: true }, '10001')).toBe(true)
  expect(vi.mocked(openSavePersonaSheet).mock.lastCall?.[0].title).toBe('「雨夜」的人设')
  expect(app.service.seen.at(-1)?.path).toBe('/chat/archive/persona')
  expect(said()).toBe('档案人设已保存，下一条回复起生效')
})

test('without an open archive, a toast says how to create one', async () => {
  answer('/chat/archive/list', [])
  expect([await editArchivePersona({ alive: true }, '10001'), said()?.slice(0, 8)]).toEqual([false, '还没有对话档案：'])
  // The message of the service is shown instead of the fallback text.
  app.service.faults.add({ path: '/chat/archive/list', times: 1, refuse: { code: 500, message: '档案维护中' } })
  await editArchivePersona({ alive: true }, '10001')
  expect([said(), vi.mocked(openSavePersonaSheet).mock.calls]).toEqual(['档案维护中', []])
})
