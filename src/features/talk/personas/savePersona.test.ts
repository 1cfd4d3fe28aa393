import { expect, test, vi } from 'vitest'
import { ApiException } from '@/core/api'
import { runTestService } from '@/core/testKit'
import { snackSlot } from '@/ui/feedback/slots'
import { joinSavePersona, readSavePersona, type SavePersona } from './savePersona'
import { createSavePersonaForm } from './savePersonaForm'

const app = runTestService()
const FOLLOWS: SavePersona = { custom: false, name: '', sex: '', prompt: '' }

function openForm(initial = FOLLOWS) {
  const onSave = vi.fn(async (persona: SavePersona) => persona)
  const keep = vi.fn()
  const form = createSavePersonaForm(initial, { onSave, keep, pick: async (personas) => personas[1] })
  return { form, onSave, kept: () => keep.mock.lastCall?.[0], complaint: () => form.state.get().errorText }
}

test('reads the persona of a story save or chat archive', () => {
  const customs = [true, 1, 'true', 'yes', null].map((value) => readSavePersona({ persona_custom: value }).custom)
  expect(customs).toEqual([true, true, true, false, false])
  expect(readSavePersona({ persona_sex: ' F ', persona_name: ' 遥 ' })).toMatchObject({ sex: 'female', name: '遥' })
})

test('a custom persona needs a name, a sex or a description', async () => {
  const { form, onSave, complaint } = openForm()
  expect(await form.save()).toEqual(FOLLOWS)
  form.edit({ custom: true, name: '  ' })
  expect([await form.save(), complaint()]).toEqual([undefined, '单独设置人设时，名字、性别、设定至少要填一项'])
  form.edit({ sex: 'other' })
  expect(complaint()).toBeUndefined()
  expect(await form.save()).toMatchObject({ custom: true, sex: 'other' })
  expect(onSave).toHaveBeenCalledTimes(2)
})

test('the draft is kept until the user saves or discards it', async () => {
  const { form, kept } = openForm()
  form.edit({ custom: true, name: '遥' })
  expect(kept()).toEqual({ ...FOLLOWS, custom: true, name: '遥' })
  await form.save()
  expect(kept()).toBeUndefined()
  form.edit({ name: '小满' })
  form.giveUp()
  expect(kept()).toBeUndefined()
})

test('a failed save shows the reason in the sheet and keeps the text', async () => {
  const { form, onSave, complaint, kept } = openForm({ ...FOLLOWS, custom: true })
  form.edit({ prompt: '侦探' })
  onSave.mockRejectedValueOnce(new ApiException('存档已删除')).mockRejectedValueOnce(new TypeError('x'))
  await form.save()
  expect([complaint(), form.state.get().prompt]).toEqual(['存档已删除', '侦探'])
  await form.save()
  expect(complaint()).toBe('保存失败，请稍后重试')
  form.giveUp()
  expect(kept()).toMatchObject({ prompt: '侦探' })
})

test('the user can import one of their own personas, and is told if there are none', async () => {
  const { form, complaint } = openForm()
  await form.importPersona()
  expect(form.state.get()).toMatchObject({ custom: true, name: '林知遥', sex: 'female', importing: false })
  form.edit({ name: '阿青', prompt: '写了很久的设定' })
  await form.importPersona()
  expect(form.state.get().name).toBe('林知遥')
  snackSlot.get()?.action?.onTap()
  expect(form.state.get()).toMatchObject({ name: '阿青', prompt: '写了很久的设定' })
  await app.signIn('13800000002')
  await form.importPersona()
  expect(complaint()).toBe('「我的人设」里还没有可导入的人设，直接在下面填写就行')
})

test('saving keeps what another tab has changed meanwhile, but nothing is lost if it has turned the persona off', () => {
  const initial: SavePersona = { custom: true, name: '阿遥', sex: '', prompt: '插画师' }
  const typed = { ...initial, prompt: '侦探' }
  expect(joinSavePersona(initial, typed, { ...initial, name: '小雨' })).toEqual({ ...typed, name: '小雨' })
  expect(joinSavePersona(initial, typed, { custom: false, name: '', sex: '', prompt: '' })).toEqual(typed)
})
