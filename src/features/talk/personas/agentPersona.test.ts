import { beforeEach, expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { toastSlot } from '@/ui/feedback/slots'
import { readAgentPersona } from './agentPersona'
import { createAgentPersonaController } from './agentPersonaController'
import { createPersonaPicker } from './personaPicker'

const app = runTestService()
beforeEach(() => toastSlot.clear())

const said = () => toastSlot.get()?.text
const writes = () => app.service.seen.flatMap(({ method, body }) => (method === 'POST' ? [body] : []))
const SAVE = '/model/editUserModelSetting'

async function openPersona() {
  const controller = createAgentPersonaController('10001')
  await controller.reload()
  return controller
}

test("an agent's own persona is used if it has any content, unless the service names another source", () => {
  const sources = [{}, { global_name: '遥' }, { global_sex: '0' }, { global_name: '遥', persona_source: 'global' }]
  expect(sources.map((data) => readAgentPersona(data).source)).toEqual(['global', 'model', 'model', 'global'])
  expect(['1', '女', 'x'].map((sex) => readAgentPersona({ global_sex: sex }).sex)).toEqual(['male', 'female', ''])
})

test('two taps save the persona once, without surrounding spaces', async () => {
  const controller = await openPersona()
  controller.changeName(' 阿遥 ')
  controller.changeSex('female')
  controller.changeBackground('画画的 ')
  expect(await Promise.all([controller.save(), controller.save()])).toEqual([true, false])
  expect(writes()).toEqual([
    { model_id: '10001', global_name: '阿遥', global_sex: '女', global_prompt: '画画的', persona_source: 'GLOBAL' },
  ])
  expect([controller.state.get().persona?.name, said()]).toEqual(['阿遥', '好友设定已保存'])
  controller.changeSex('')
  await controller.reload()
  controller.restored.undo()
  expect(controller.state.get().persona).toMatchObject({ sex: 'female', sexOverridden: true })
})

test('saving keeps what another tab has changed meanwhile, and shows it', async () => {
  const [here, there] = [await openPersona(), await openPersona()]
  there.changeName('那边的名字')
  await there.save()
  await here.switchSource('model')
  here.changeBackground('这边的背景')
  expect(await here.save()).toBe(true)
  const joined = { name: '那边的名字', background: '这边的背景', source: 'model' }
  expect([here, await openPersona()].map(({ state }) => state.get().persona)).toMatchObject([joined, joined])
})

test('a failed save shows the reason, and the text is still there when the user returns', async () => {
  const controller = await openPersona()
  controller.changeName('阿遥')
  app.service.faults.add({ path: SAVE, times: 1, refuse: { code: 400, message: '名字不可用' } })
  expect(await controller.save()).toBe(false)
  expect(said()).toBe('保存失败：名字不可用')
  controller.open()
  expect(controller.state.get()).toMatchObject({ persona: { name: '阿遥' }, failed: 'save', loading: false })
  expect(await controller.save()).toBe(true)
  controller.open()
  expect(controller.state.get()).toMatchObject({ persona: undefined, loading: true })
})

test('unsaved text is restored when the persona is opened again, until the user discards it', async () => {
  await (await openPersona()).save()
  const words = async () => (await openPersona()).state.get().persona?.background
  const before = await words()
  const controller = await openPersona()
  controller.changeBackground('写了很久的背景')
  controller.open()
  await expect.poll(() => controller.state.get().persona?.background).toBe('写了很久的背景')
  expect(await words()).toBe('写了很久的背景')
  controller.restored.undo()
  expect([controller.state.get().persona?.background, await words()]).toEqual([before, before])
})

test('unsaved text keeps what another device has changed in other fields meanwhile', async () => {
  const first = await openPersona()
  first.restored.undo()
  const [controller, elsewhere] = [await openPersona(), await openPersona()]
  elsewhere.changeBackground('那边的背景')
  await elsewhere.save()
  controller.changeName('改到一半')
  const later = await openPersona()
  expect(later.state.get().persona).toMatchObject({ name: '改到一半', background: '那边的背景' })
})

test('text is kept if it was typed during a save, or before a change of the source that failed', async () => {
  const controller = await openPersona()
  const words = () => controller.state.get().persona?.background
  controller.changeBackground('画画的')
  app.service.faults.add({ path: SAVE, times: 1, refuse: { code: 500 } })
  await controller.switchSource('model')
  controller.open()
  expect(words()).toBe('画画的')
  const saving = controller.save()
  controller.changeBackground('画画的，怕黑')
  expect(await saving).toBe(false)
  controller.open()
  expect(words()).toBe('画画的，怕黑')
  expect(await controller.save()).toBe(true)
})

test('changing the source or the active persona succeeds even if the answer is lost', async () => {
  const controller = await openPersona()
  app.service.faults.add({ path: SAVE, times: 1, loseAnswer: true })
  await controller.switchSource('model')
  expect([controller.state.get().persona?.source, said()]).toEqual(['model', '已使用当前智能体专属人设'])
  const picker = createPersonaPicker()
  await picker.reload()
  const other = picker.state.get().personas.find(({ isActive }) => !isActive)
  if (!other) throw new Error('there is no other persona')
  app.service.faults.add({ path: '/user/personas/*', times: 1, loseAnswer: true })
  await picker.choose(other)
  expect([await picker.changed(), picker.state.get().personas.find(({ isActive }) => isActive)?.id]).toEqual([
    true,
    other.id,
  ])
})

test('a failed change of the source is undone, but text that was typed meanwhile stays', async () => {
  const controller = await openPersona()
  app.service.faults.add({ path: SAVE, times: 1, refuse: { code: 500 } })
  const switching = controller.switchSource('model')
  controller.changeName('新名字')
  await switching
  expect(controller.state.get()).toMatchObject({ persona: { source: 'global', name: '新名字' }, saving: false })
  expect(said()).toBe('切换失败，请稍后重试')
  await controller.switchSource('model')
  await controller.switchSource('model')
  expect([said(), writes().length]).toEqual(['已使用当前智能体专属人设', 2])
})

test('unsaved text survives successful and failed reloads, until the user discards it', async () => {
  const controller = await openPersona()
  controller.changeName('甲')
  app.service.faults.add({ path: '/model/getModelSettingWithUser', times: 1, refuse: { code: 500 } })
  await controller.reload()
  expect(controller.state.get()).toMatchObject({ persona: { name: '甲' }, failed: 'load' })
  const reloading = controller.reload()
  controller.changeName('乙')
  await reloading
  expect(controller.state.get()).toMatchObject({ persona: { name: '乙' }, failed: undefined })
  await controller.reload()
  expect(controller.state.get().persona?.name).toBe('乙')
  controller.restored.undo()
  expect(controller.state.get().persona?.name).toBe('')
})
