/*
 * Drives the forms for new and for existing agents against a test service, without drawing them.
 * Each test opens a form on a reduced page, changes its draft, and then compares the returned
 * values with what the service received and stored and with the messages in the toast and snack
 * slots. Faults are set per path just before the call they should hit, so the order of the lines
 * matters. Unsaved work goes through the real preference keys, which are emptied after each test.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { router } from '@/core/router'
import { runTestService } from '@/core/testKit'
import { prefs } from '@/platform/prefs'
import type { AgentCommand } from '@/shared/commands'
import { NEW_RULE } from '@/shared/displayRules'
import { snackSlot, toastSlot } from '@/ui/feedback/slots'
import type { AgentDraft } from './agentDraft'
import { createAgentCreation } from './create/createAgent'
import { settingTemplate } from './create/settingTemplate'
import { createAgentEdit } from './edit/editAgent'

const app = runTestService()
afterEach(async () => {
  vi.restoreAllMocks()
  // Work left behind by one test would otherwise be restored into the next form that is opened.
  for (const key of await prefs.keys('kept_work')) await prefs.remove(key)
})

/**
 * Has only the two members that the forms are given to work with; `close` plays the part of
 * leaving the page.
 */
const makePage = () => {
  const closings: (() => void)[] = []
  const page = { alive: true, onClose: (listener: () => void) => closings.push(listener) }
  const close = () => {
    // Goes first, so that a listener that looks at the page already finds it closed.
    page.alive = false
    for (const listener of closings) listener()
  }
  return { page: page as never, close }
}
/**
 * Bodies in the order of sending. Refused requests count too, which the indexes and lengths below
 * rely on.
 */
const bodies = (path: string) =>
  app.service.seen.filter((request) => request.path === path).map(({ body }) => body as Record<string, unknown>)
const kept = () => prefs.keys('kept_work')
/**
 * Refuses a single request; the next one to the same path goes through. That is how the tests
 * check a second try.
 */
const refuse = (path: string, message = '服务繁忙') =>
  app.service.faults.add({ path, times: 1, refuse: { code: 500, message } })

const command = (name: string, prompt = '写下此刻的心声', id = `temp_${name}`): AgentCommand => ({
  id,
  name,
  prompt,
  description: '',
  energyCost: 2,
  enabled: true,
  order: 0,
})

/**
 * Exactly the six fields that publishing insists on: picture, name, sex, introduction, motto and
 * category.
 */
const FILLED: Partial<AgentDraft> = {
  name: '林夕',
  sex: 2,
  introduction: '图书管理员',
  motto: '轻声些',
  categoryId: '3',
  pictureUrl: 'https://a/a.jpg',
}

/**
 * Waits for `ready`, since a stored draft or kept work is put into the form before that.
 */
async function openNew(draftId?: string) {
  const { page, close } = makePage()
  const creation = createAgentCreation(page, draftId)
  await creation.ready
  return { creation, close, form: creation.form }
}

test('an untouched form asks nothing, and a filled one makes an agent with all that belongs to it', async () => {
  // The word 'undefined' as a draft id has to open a blank form, without an attempt to read such a
  // draft into it.
  const { creation, form } = await openNew('undefined')
  // The setting starts with a template, which must not count as a change by the user.
  expect([form.draft.get().setting, creation.hasUnsavedChanges()]).toEqual([settingTemplate, false])
  expect([await creation.publish(), toastSlot.get()?.text]).toEqual([
    undefined,
    '请完善以下必填项：背景图片、智能体姓名、性别、对外简介、作者导语、分类',
  ])
  // The second command has a blank prompt, and the second rule is still as new. Both are
  // incomplete, and the bodies below show that neither is sent.
  form.patch({ ...FILLED, commands: [command('心声'), command('半条', ' ')] })
  form.importRules([{ ...NEW_RULE, findRegex: 'a' }, NEW_RULE])
  refuse('/model/createModel', '名字太短')
  expect([await creation.publish(), toastSlot.get()?.text]).toEqual([undefined, '创建失败：名字太短'])
  // The agent itself is made this time and only its commands fail. Publishing must still answer
  // the id, or the user would try to create the agent again.
  refuse('/agent/commands/save')
  // Started together on purpose: the second call finds the first one running and answers
  // undefined.
  const [agentId, second] = await Promise.all([creation.publish(), creation.publish()])
  expect([second, toastSlot.get()?.text]).toEqual([undefined, '智能体已创建，但指令未保存：服务繁忙'])
  expect(app.service.state.agents.get(agentId ?? '')).toMatchObject({ name: '林夕', gender: '女', safetyState: 0 })
  // Index 1, because index 0 is the request that was refused for its name.
  expect(bodies('/model/createModel')[1]).toMatchObject({
    agent_commands: [{ name: '心声' }],
    background_url: 'https://a/a.jpg',
    background_video_url: null,
    background_type: 0,
    status: 1,
    voice_id: null,
    speed: 1,
    has_voice: false,
  })
  expect(bodies('/agent/display-regex')).toMatchObject([{ scripts: [{ findRegex: 'a' }] }])
  // Stays set after success, so a finished form isn't open for another publishing.
  expect(creation.state.get().submitting).toBe(true)
})

test('a lost answer makes no second draft and no second agent', async () => {
  const { creation, form } = await openNew()
  form.patch(FILLED)
  // The service does the work but its answer is lost. So the first save reports false, the second
  // true, and there is still one draft.
  app.service.faults.add({ path: '/model/createDraft', times: 1, loseAnswer: true })
  expect([await creation.saveDraft(), await creation.saveDraft()]).toEqual([false, true])
  expect(app.service.state.agentDrafts.size).toBe(1)
  app.service.faults.add({ path: '/model/createModel', times: 1, loseAnswer: true })
  expect(await creation.publish()).toBeUndefined()
  expect(await creation.publish()).toBeTruthy()
  // Picked by name, as the service can hold other agents as well.
  const made = [...app.service.state.agents.values()].filter(({ name }) => name === '林夕')
  expect(made).toHaveLength(1)
})

test('a draft is kept, refused, saved, changed and read back', async () => {
  const { creation, form, close } = await openNew()
  // The blanks around the name are there to show that neither a failed save nor a stored draft
  // alters what was typed.
  form.patch({ ...FILLED, name: ' 林 ', isPrivate: true, videoUrl: 'https://a/a.mp4', commands: [command('心声')] })
  refuse('/model/createDraft')
  expect([await creation.saveDraft(), toastSlot.get()?.text, form.draft.get().name]).toEqual([
    false,
    '草稿保存失败',
    ' 林 ',
  ])
  expect([await creation.saveDraft(), creation.hasUnsavedChanges()]).toEqual([true, false])
  // A change after a save goes to `updateDraft`, whose body then tells the id of the draft.
  form.patch({ voice: { weights: [{ voiceId: 'v', weight: 30 }], speed: 1.2, pitch: -3 } })
  expect([creation.hasUnsavedChanges(), await creation.saveDraft()]).toEqual([true, true])
  const [{ draft_id: id }] = bodies('/model/updateDraft') as [{ draft_id: string }]
  close()

  const again = await openNew(id)
  expect(again.form.draft.get()).toMatchObject({
    name: ' 林 ',
    sex: 2,
    isPrivate: true,
    pictureUrl: 'https://a/a.jpg',
    videoUrl: 'https://a/a.mp4',
    commands: [{ name: '心声' }],
    voice: { weights: [{ voiceId: 'v', weight: 30 }], speed: 1.2, pitch: -3 },
    categoryId: '3',
  })
  // What was read back is the new starting point, so nothing counts as changed yet.
  expect(again.creation.hasUnsavedChanges()).toBe(false)

  // a blank form that carried the id would write over the draft
  refuse('/model/getDraftInfo')
  const failed = await openNew(id)
  expect([snackSlot.get()?.text, failed.form.draft.get().name]).toEqual(['服务繁忙', ''])
  await failed.creation.saveDraft()
  // Three in all: the refused one, the one that made the draft, and the one from the blank form,
  // which had to start a draft of its own.
  expect(bodies('/model/createDraft')).toHaveLength(3)
})

test('what was typed outlives the end of the app, and comes back once', async () => {
  const first = await openNew()
  first.form.patch({ name: '写了三个小时' })
  first.close()
  // Closing doesn't wait for the preferences to be written, so the key is polled for.
  await vi.waitFor(async () => expect(await kept()).toHaveLength(1))
  const second = await openNew()
  expect([second.form.draft.get().name, second.creation.hasUnsavedChanges()]).toEqual(['写了三个小时', true])
  // The action of the snack throws the restored work away and leaves a blank, unchanged form.
  snackSlot.get()?.action?.onTap()
  expect([second.form.draft.get().name, second.creation.hasUnsavedChanges()]).toEqual(['', false])
  second.form.patch({ name: '再来' })
  // Must come before closing, which would otherwise keep the new name.
  second.creation.forget()
  second.close()
  await vi.waitFor(async () => expect(await kept()).toEqual([]))
  await app.signIn('13800000002')
  expect((await openNew()).form.draft.get().name).toBe('')
})

const OWN = '20001'
/**
 * Answers the service's own object, not a copy. Tests set it up by changing it and later read the
 * saved values from it.
 */
const findOwn = (kind: string) => {
  const agent = [...app.service.state.agents.values()].find((one) => one.kind === kind)
  if (!agent) throw new Error(kind)
  agent.authorId = OWN
  return agent
}

/**
 * `ready` covers the agent but not its commands; tests that need those also wait for their phase.
 */
async function openEdit(modelId: string) {
  const { page, close } = makePage()
  const edit = createAgentEdit(page, modelId)
  await edit.ready
  return { edit, close, form: edit.form }
}

test('an agent is loaded, changed and saved; commands and rules only when they changed', async () => {
  const agent = findOwn('STANDARD')
  agent.commands = [{ id: 'c1', name: '便签', prompt: '写一张便签', description: '', energy_cost: 2, is_enabled: true }]
  agent.displayRules = [{ findRegex: 'old', replaceWith: '' }]
  const { edit, form } = await openEdit(agent.id)
  await expect.poll(() => edit.commands.phase.get()).toBe('loaded')
  expect(form.draft.get()).toMatchObject({ name: agent.name, isPrivate: false, commands: [{ name: '便签' }] })
  form.patch({ name: '新名字' })
  expect([await edit.save(), toastSlot.get()?.text]).toEqual([true, '保存成功，已重新提交审核'])
  expect(agent.name).toBe('新名字')
  // Only the name changed, so no commands are sent and there is no PUT request at all.
  expect([bodies('/agent/commands/save'), app.service.seen.filter(({ method }) => method === 'PUT')]).toEqual([[], []])

  // a rule that came with a command must not push out those that were never shown
  const next = await openEdit(agent.id)
  await expect.poll(() => next.edit.commands.phase.get()).toBe('loaded')
  // A patch replaces the whole list, so the loaded commands have to be repeated in front of the
  // new one.
  next.form.patch({ commands: [...next.form.draft.get().commands, command('心声')], isPrivate: true })
  next.form.importRules([{ ...NEW_RULE, findRegex: 'new' }])
  refuse('/agent/commands/save', '太忙了')
  expect([await next.edit.save(), next.edit.state.get()]).toMatchObject([
    false,
    { errorText: '资料已保存，但指令没保存成功：太忙了，请再点一次保存', saving: false },
  ])
  // The second save makes up for the refused commands. The toast differs from the one above
  // because the agent is now private.
  expect([await next.edit.save(), toastSlot.get()?.text]).toEqual([true, '保存成功，当前仅自己可见'])
  expect(agent.displayRules?.map(({ findRegex }) => findRegex)).toEqual(['old', 'new'])
  expect(agent.commands?.map(({ name }) => name)).toEqual(['便签', '心声'])
})

test('commands that never came are not written over', async () => {
  const agent = findOwn('STANDARD')
  agent.commands = [{ id: 'c1', name: '便签', prompt: '写一张便签', description: '', energy_cost: 2, is_enabled: true }]
  // The first load tries twice and fails with two of the three refusals. The load inside `save`
  // meets the third, and its second attempt succeeds.
  app.service.faults.add({ path: '/agent/commands', times: 3, refuse: { code: 500, message: '忙' } })
  const { edit, form } = await openEdit(agent.id)
  await expect.poll(() => edit.commands.phase.get()).toBe('failed')
  form.patch({ commands: [command('心声')] })
  // Saving the commands alone doesn't load them again; it only answers why it can't be done.
  expect(await edit.saveCommands()).toBe('原有指令还没加载出来，请退出重进后再试')
  // The whole save fetches the missing list first, because a complete command was typed, and puts
  // that one behind it.
  expect(await edit.save()).toBe(true)
  expect(agent.commands?.map(({ name }) => name)).toEqual(['便签', '心声'])
})

test('nothing is saved before the agent is there, and unsaved changes come back', async () => {
  const agent = findOwn('STANDARD')
  refuse('/model/getEditModelInfo')
  const { edit, form, close } = await openEdit(agent.id)
  expect([edit.state.get(), await edit.save()]).toMatchObject([{ errorText: '获取智能体信息失败' }, false])
  // The refusal is used up, so the same form can recover without being opened again.
  await edit.load()
  form.patch({ motto: '改了很久的话' })
  // After a failed save the motto is still unsaved, so closing has to keep it. The successful save
  // at the end removes it.
  refuse('/model/editModel')
  expect([await edit.save(), edit.state.get().errorText]).toEqual([false, '服务繁忙'])
  close()
  await vi.waitFor(async () => expect(await kept()).toHaveLength(1))
  const again = await openEdit(agent.id)
  expect(again.form.draft.get().motto).toBe('改了很久的话')
  await again.edit.save()
  await vi.waitFor(async () => expect(await kept()).toEqual([]))
})

test('the editor of a card takes the place of this one', async () => {
  // Replaced by a spy, so no page is really opened; only the locations are compared.
  const replace = vi.spyOn(router, 'replace').mockReturnValue()
  await openEdit(findOwn('GAME').id)
  await openEdit(findOwn('LIVE').id)
  expect(replace.mock.calls.map(([location]) => location)).toEqual(['/createCard', '/createLiveCard'])
})
