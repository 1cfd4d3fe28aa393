/*
 * Runs the creation form, the edit form and the draft box against a test service, and checks what
 * ends up on the service, in the form and on the device. Many tests add a fault to a path, so that
 * a request is refused or its answer gets lost, and then repeat the action to see that nothing is
 * duplicated or overwritten. The open helpers get their page from `makePage`, which registers its
 * close function in `opened`, and the cleanup after each test closes those pages before it deletes
 * the kept text. Some helpers are constants declared below the tests that use them, which works
 * because test bodies run after the whole module has been evaluated.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { router } from '@/core/router'
import { runTestService } from '@/core/testKit'
import { devicePrefs } from '@/platform/prefs'
import type { AgentCommand } from '@/shared/commands'
import { NEW_RULE } from '@/shared/displayRules'
import { snackSlot, toastSlot } from '@/ui/feedback/slots'
import { confirmInDialog } from '@/ui/sheets'
import type { AgentDraft } from './agentDraft'
import { createAgentCreation } from './create/createAgent'
import { insertTemplate, settingTemplate } from './create/settingTemplate'
import { createDraftBox } from './drafts/draftBox'
import { createAgentEdit } from './edit/editAgent'

// Vitest moves this call above the imports. The other exports of the module stay real. Without an
// answer set by the test, the dialog function returns undefined, which is falsy.
vi.mock('@/ui/sheets', async (load) => ({ ...(await load<object>()), confirmInDialog: vi.fn() }))

const app = runTestService()
afterEach(async () => {
  vi.restoreAllMocks()
  // otherwise, what an open form stores would affect the next test
  for (const close of opened.splice(0)) close()
  // Closing a page can leave work queued. One turn of the timer lets it run before the stored keys
  // are listed and removed.
  await new Promise((done) => setTimeout(done))
  for (const key of await devicePrefs.keys('kept_work')) await devicePrefs.remove(key)
})

/**
 * Shared by `makePage`, which adds to it, and the cleanup, which empties it with `splice`, so that
 * a page isn't closed again after the next test.
 */
const opened: (() => void)[] = []
/**
 * A page reduced to what the forms are given here: the flag `alive` and a way to listen for
 * closing. `alive` is already false when the listeners run. They are taken out of the list as they
 * are called, so a test can close its page itself and the second close in the cleanup calls
 * nobody.
 */
const makePage = () => {
  const closings: (() => void)[] = []
  const page = { alive: true, onClose: (listener: () => void) => closings.push(listener) }
  const close = () => {
    page.alive = false
    for (const listener of closings.splice(0)) listener()
  }
  opened.push(close)
  // The cast to `never` lets this partial page be passed wherever a full page is expected.
  return { page: page as never, close }
}
/**
 * Bodies in the order in which the requests were sent. Refused requests are recorded, too: the
 * first test finds its successful creation at index 1, after the refused one at index 0.
 */
const bodies = (path: string) =>
  app.service.seen.filter((request) => request.path === path).map(({ body }) => body as Record<string, unknown>)
const kept = () => devicePrefs.keys('kept_work')
/**
 * Refuses one request to the path. The next one gets through, so a test can call the same action
 * twice to check the retry.
 */
const refuse = (path: string, message = '服务繁忙') =>
  app.service.faults.add({ path, times: 1, refuse: { code: 500, message } })

/**
 * The id is derived from the name, so two commands with the same name also share their id unless
 * the test passes one. A blank prompt, as in `command('半条', ' ')`, gives a command that is begun
 * but incomplete.
 */
const command = (name: string, prompt = '写下此刻的心声', id = `temp_${name}`): AgentCommand => ({
  id,
  name,
  description: '',
  prompt,
  energyCost: 2,
  enabled: true,
  order: 0,
})

/**
 * Has all seven fields that `missingRequiredFields` asks for, and a setting that differs from the
 * template. `findMade` looks for this name, so tests that rename the agent have to find it in
 * another way.
 */
const FILLED: Partial<AgentDraft> = {
  name: '林夕',
  sex: 2,
  introduction: '图书管理员',
  motto: '轻声些',
  setting: '你是林夕，管着一座旧图书馆。',
  categoryId: '3',
  pictureUrl: 'https://a/a.jpg',
}

/**
 * Without `draftId` this opens the form for a new agent, which may bring back text kept from an
 * earlier one. Waiting for `ready` matters, because a patch made before that could meet a form
 * that is still being filled.
 */
async function openNew(draftId?: string) {
  const { page, close } = makePage()
  const creation = createAgentCreation(page, draftId)
  await creation.ready
  return { creation, close, form: creation.form }
}

test("an agent is created from a complete form, and commands that couldn't be saved are kept", async () => {
  // The text 'undefined' as an id is treated like no id: the form starts with the template and has
  // nothing unsaved.
  const { creation, form } = await openNew('undefined')
  expect([form.draft.get().setting, creation.hasUnsavedChanges()]).toEqual([settingTemplate, false])
  // All seven headings are listed. The untouched template counts as empty, so its heading gets the
  // longer hint from `tellMissing`.
  expect([await creation.publish(), toastSlot.get()?.text]).toEqual([
    undefined,
    '请完善以下必填项：背景图片、智能体姓名、性别、对外简介、作者导语、设定（模板里的方括号要换成角色自己的内容）、分类',
  ])
  form.patch({ ...FILLED, commands: [command('心声'), command('半条', ' ')] })
  // The second rule is `NEW_RULE` without any change. It is incomplete, and the request checked
  // below contains just the first one.
  form.importRules([{ ...NEW_RULE, findRegex: 'a' }, NEW_RULE])
  refuse('/model/createModel', '名字太短')
  expect([await creation.publish(), toastSlot.get()?.text]).toEqual([undefined, '创建失败：名字太短'])
  refuse('/agent/commands/save')
  // Both calls start before either has finished. The second returns undefined while the first is
  // submitting, so a double tap makes one agent.
  const [agentId, second] = await Promise.all([creation.publish(), creation.publish()])
  expect([second, toastSlot.get()?.text]).toEqual([undefined, '智能体已创建，但指令未保存：服务繁忙'])
  expect(app.service.state.agents.get(agentId ?? '')).toMatchObject({ name: '林夕', gender: '女', safetyState: 0 })
  // Index 0 is the refused attempt. The command with the blank prompt is left out of the request,
  // but not out of the user's text, as the edit form shows below.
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
  // Still true after the agent has been created, although its commands couldn't be saved.
  expect(creation.state.get().submitting).toBe(true)
  // the commands aren't lost: they are in the form that the message names
  const edit = createAgentEdit(makePage().page, agentId ?? '')
  await edit.ready
  expect(edit.form.draft.get().commands.map(({ name }) => name)).toEqual(['心声', '半条'])
  expect(edit.commands.isChanged()).toBe(true)
})

test('a setting that the template replaces can be put back', async () => {
  const { form } = await openNew()
  form.patch({ setting: '写了很久的设定', promptPreset: 'BLANK' })
  // 'replace' overwrites the setting. The action in the snack bar must bring back the preset along
  // with the text, so both are compared after the tap.
  insertTemplate(form, 'replace', makePage().page)
  expect(form.draft.get().setting).toBe(settingTemplate)
  snackSlot.get()?.action?.onTap()
  expect(form.draft.get()).toMatchObject({ setting: '写了很久的设定', promptPreset: 'BLANK' })
})

test('incomplete commands and rules of a new agent are offered when it is edited', async () => {
  const { creation, form } = await openNew()
  form.patch({ ...FILLED, commands: [command('心声'), command('半条', ' ')] })
  // This rule has a replacement but nothing to find, so it is begun and incomplete. Creating the
  // agent succeeds without it, and the edit form must offer it again.
  form.importRules([{ ...NEW_RULE, replaceWith: '只有替换' }])
  const edit = createAgentEdit(makePage().page, (await creation.publish()) ?? '')
  await edit.ready
  const { commands, displayRules } = edit.form.draft.get()
  expect(commands.map(({ name }) => name)).toEqual(['心声', '半条'])
  expect(displayRules.map(({ replaceWith }) => replaceWith)).toEqual(['只有替换'])
})

test('saving a draft or creating an agent again after a lost answer makes no duplicate', async () => {
  const { creation, form } = await openNew()
  form.patch(FILLED)
  // With `loseAnswer` the service carries out the request, but the form sees a failure. That is
  // why the first call gives false although the draft already exists, and the second must not add
  // another.
  app.service.faults.add({ path: '/model/createDraft', times: 1, loseAnswer: true })
  expect([await creation.saveDraft(), await creation.saveDraft()]).toEqual([false, true])
  expect(app.service.state.agentDrafts.size).toBe(1)
  app.service.faults.add({ path: '/model/createModel', times: 1, loseAnswer: true })
  expect(await creation.publish()).toBeUndefined()
  expect(await creation.publish()).toBeTruthy()
  const made = [...app.service.state.agents.values()].filter(({ name }) => name === '林夕')
  expect(made).toHaveLength(1)
})

test('there is no duplicate after a lost answer, even if the user edits the text or restarts the app', async () => {
  // The service has agents of its own from the start, so the test compares with the number before
  // its first step.
  const countAgents = () => app.service.state.agents.size
  const before = countAgents()
  const lose = (path: string) => app.service.faults.add({ path, times: 1, loseAnswer: true })
  const { creation, form } = await openNew()
  form.patch(FILLED)
  lose('/model/createDraft')
  await creation.saveDraft()
  form.patch({ motto: '改过' })
  // The text has changed since the lost request, so comparing texts wouldn't be enough to
  // recognise the draft. The second save must still end in the same single draft.
  expect([await creation.saveDraft(), app.service.state.agentDrafts.size]).toEqual([true, 1])
  lose('/model/createModel')
  await creation.publish()
  form.patch({ name: '改了名' })
  const id = await creation.publish()
  expect([app.service.state.agents.get(id ?? '')?.name, countAgents() - before]).toEqual(['改了名', 1])

  // Imitates a restart: change the text, close the form, wait until the change is in storage, then
  // open a new form. Without the wait, the new form could read the older text. Only the first key
  // is read, so this relies on no other form having kept text.
  const restart = async (last: Awaited<ReturnType<typeof openNew>>, motto: string) => {
    last.form.patch({ motto })
    last.close()
    await vi.waitFor(async () => expect(await devicePrefs.readText((await kept())[0] ?? '')).toContain(motto))
    return openNew()
  }
  const next = await openNew()
  next.form.patch(FILLED)
  lose('/model/createDraft')
  await next.creation.saveDraft()
  // The draft whose answer got lost is found again from what was stored on the device. Saving it
  // leaves one draft, and publishing then removes that draft and adds the second agent.
  const later = await restart(next, '写了下去')
  expect([await later.creation.saveDraft(), app.service.state.agentDrafts.size]).toEqual([true, 1])
  await later.creation.publish()
  expect([countAgents() - before, app.service.state.agentDrafts.size]).toEqual([2, 0])

  // the text is in the form for existing agents, and the next new agent is another one
  const replace = vi.spyOn(router, 'replace').mockReturnValue()
  const last = await openNew()
  last.form.patch(FILLED)
  lose('/model/createModel')
  await last.creation.publish()
  await restart(last, '又写了下去')
  // A map keeps the order of insertion, so the last key is the agent created most recently.
  const made = [...app.service.state.agents.keys()].at(-1) ?? ''
  expect([countAgents() - before, replace.mock.calls]).toEqual([3, [['/editAgent', made]]])
  expect(await mottoIn(made)).toBe('又写了下去')

  // The counterpart of the case above: nothing was written after the lost answer, so there is
  // nothing to move to the edit form. The user gets a notice and an empty form.
  const unchanged = await openNew()
  unchanged.form.patch({ ...FILLED, motto: '没有再写' })
  lose('/model/createModel')
  await unchanged.creation.publish()
  unchanged.close()
  // Waits for a key that contains 'new', the text of a form without a draft. Opening the next form
  // earlier could miss it.
  await vi.waitFor(async () => expect((await kept()).join()).toContain('new'))
  const { form: blank, creation: fresh } = await openNew()
  expect([toastSlot.get()?.text, blank.draft.get().name]).toEqual(['上次写的智能体已经创建好了', ''])
  expect(fresh.hasUnsavedChanges()).toBe(false)
})

test('commands that were changed after a lost answer are restored when the created agent is edited', async () => {
  vi.spyOn(router, 'replace').mockReturnValue()
  const { creation, form, close } = await openNew()
  // Both commands reach the service although the answer is lost. Removing one afterwards is
  // therefore a change to an existing agent, not just to the text of a new one.
  form.patch({ ...FILLED, commands: [command('心声'), command('便签')] })
  app.service.faults.add({ path: '/model/createModel', times: 1, loseAnswer: true })
  await creation.publish()
  form.patch({ commands: [command('心声')] })
  close()
  // Opening a new form is what discovers the created agent and hands the kept text over to its
  // edit form. The form itself isn't used.
  await openNew()
  const { edit } = await openEdit(findMade()[0]?.id ?? '')
  expect(edit.form.draft.get().commands.map(({ name }) => name)).toEqual(['心声'])
  // The service still has two commands and the form has one, so the removal has to count as
  // unsaved.
  expect(edit.commands.isChanged()).toBe(true)
})

test.each(['saveDraft', 'publish'] as const)(
  'a draft that was reopened after a lost answer is not replaced by the next new agent: %s',
  async (finish) => {
    // The service has this draft, but the form never learned its id. Closing the form keeps its
    // text together with the unfinished request.
    const first = await openNew()
    first.form.patch(FILLED)
    app.service.faults.add({ path: '/model/createDraft', times: 1, loseAnswer: true })
    expect(await first.creation.saveDraft()).toBe(false)
    first.close()
    // The same draft is now opened by its id and changed. From here on, repeating the first form's
    // request would overwrite newer text.
    const found = await openNew([...app.service.state.agentDrafts.keys()].at(-1))
    found.form.patch({ motto: '又写了三个小时' })
    expect(await found.creation.saveDraft()).toBe(true)
    found.close()
    // This form brings back the text kept by the first one, so changing the name is enough to
    // publish it, and its motto is still the one from `FILLED`.
    const { creation, form } = await openNew()
    form.patch({ name: '另一个' })
    expect(await creation[finish]()).toBeTruthy()
    // The reopened draft must survive in both cases. Saving adds a second draft with the restored
    // motto, while publishing leaves no draft of its own.
    expect(drafts()).toEqual(['又写了三个小时', ...(finish === 'saveDraft' ? ['轻声些'] : [])])
  },
)

test('a new agent that could not be created is not mistaken for a similar older one', async () => {
  const older = await openNew()
  older.form.patch(FILLED)
  await older.creation.publish()
  older.close()
  const { creation, form, close } = await openNew()
  // The new agent differs from the older one in its opening remarks alone. A search by name or by
  // most fields would take the older agent for the result of the failed request.
  form.patch({ ...FILLED, openingRemarks: '另一个开场白' })
  app.service.faults.add({ path: '/model/createModel', times: 1, refuse: { code: 503, status: 503 } })
  expect(await creation.publish()).toBeUndefined()
  close()
  const again = await openNew()
  expect(again.form.draft.get().openingRemarks).toBe('另一个开场白')
  // Publishing returns the id of an agent, hence the type 'string'. Two agents with the same name
  // are right here, because the failed request had created nothing.
  expect([typeof (await again.creation.publish()), findMade().length]).toEqual(['string', 2])
})

test('an agent that was created despite a lost answer and then edited is not overwritten by the next one', async () => {
  const first = await openNew()
  first.form.patch(FILLED)
  app.service.faults.add({ path: '/model/createModel', times: 1, loseAnswer: true })
  expect(await first.creation.publish()).toBeUndefined()
  first.close()
  const agentId = findMade()[0]?.id ?? ''
  const { edit, form: changes, close } = await openEdit(agentId)
  // `ready` doesn't wait for the commands, which are loaded separately.
  await expect.poll(() => edit.commands.state.get().phase).toBe('loaded')
  changes.patch({ motto: '又写了三个小时' })
  expect(await edit.save()).toBe(true)
  close()
  const { creation, form } = await openNew()
  form.patch({ ...FILLED, name: '另一个' })
  // The kept request belongs to an agent that has been edited in the meantime. Reusing it would
  // put the new text over that agent, so a different id is required.
  expect(await creation.publish()).not.toBe(agentId)
  expect(await mottoIn(agentId)).toBe('又写了三个小时')
})

test('there is no duplicate if the answers to creating an agent and to changing it both get lost', async () => {
  const first = await openNew()
  first.form.patch(FILLED)
  app.service.faults.add({ path: '/model/createModel', times: 1, loseAnswer: true })
  await first.creation.publish()
  first.close()
  // The form can't look up whether the agent exists when it opens, so it restores the text and
  // stays open instead of moving to the edit page.
  refuse('/model/getMyModel')
  const { creation, form } = await openNew()
  form.patch({ motto: '改过' })
  app.service.faults.add({ path: '/model/editModel', times: 9, loseAnswer: true })
  // The elements are evaluated in order, so the service is read after publishing. The change has
  // arrived although publishing reports a failure: the retry has changed the existing agent
  // instead of creating another.
  expect([await creation.publish(), findMade()[0]?.form?.model_motto]).toEqual([undefined, '改过'])
  app.service.faults.clear()
  expect([await creation.publish(), findMade().length]).toEqual([findMade()[0]?.id, 1])
})

test('a draft can be saved after a refusal, changed, and loaded with all its fields', async () => {
  const { creation, form, close } = await openNew()
  // The spaces around the name are deliberate input: a draft keeps text exactly as typed, both
  // after a refusal and after loading.
  form.patch({ ...FILLED, name: ' 林 ', isPrivate: true, videoUrl: 'https://a/a.mp4', commands: [command('心声')] })
  refuse('/model/createDraft')
  expect([await creation.saveDraft(), toastSlot.get()?.text, form.draft.get().name]).toEqual([
    false,
    '草稿保存失败',
    ' 林 ',
  ])
  expect([await creation.saveDraft(), creation.hasUnsavedChanges()]).toEqual([true, false])
  form.patch({ voice: { weights: [{ voiceId: 'v', weight: 30 }], speed: 1.2, pitch: -3 } })
  expect([creation.hasUnsavedChanges(), await creation.saveDraft()]).toEqual([true, true])
  // The first save created the draft, and the later one must have updated it. The id is taken from
  // that request to open the draft again.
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
  expect(again.creation.hasUnsavedChanges()).toBe(false)

  // after a failure there is no empty form, which could overwrite the draft
  refuse('/model/getDraftInfo')
  const { creation: late, form: filled } = await openNew(id)
  expect([late.state.get().loadFailure, late.hasUnsavedChanges()]).toEqual(['服务繁忙', false])
  await late.load()
  expect([late.state.get().loadFailure, filled.draft.get().name]).toEqual([undefined, ' 林 '])
})

test('a draft that is edited on two devices keeps the changes of both', async () => {
  const first = await openNew()
  first.form.patch({ name: '林夕', introduction: '图书管理员', commands: [command('心声')] })
  await first.creation.saveDraft()
  const [draftId] = [...app.service.state.agentDrafts.keys()]
  // Both forms start from the same saved draft, like two devices.
  const [one, other] = [await openNew(draftId), await openNew(draftId)]
  one.form.patch({ name: '林夕夕' })
  other.form.patch({ introduction: '只在夜里上班', commands: [...other.form.draft.get().commands, command('日志')] })
  // The other form saves first, so the second save meets a draft that has changed since it was
  // opened. It has to send its own name without putting back the old introduction or the shorter
  // list of commands.
  expect([await other.creation.saveDraft(), await one.creation.saveDraft()]).toEqual([true, true])
  const { commands, ...draft } = (await openNew(draftId)).form.draft.get()
  expect(draft).toMatchObject({ name: '林夕夕', introduction: '只在夜里上班' })
  expect(commands.map(({ name }) => name)).toEqual(['心声', '日志'])

  const { name: _name, ...rest } = FILLED
  // Fills the remaining required fields. The name is left out and the introduction is passed back
  // as it is, because the values in `FILLED` would count as new edits of this form.
  one.form.patch({ ...rest, introduction: one.form.draft.get().introduction })
  other.form.patch({ openingRemarks: '晚上好' })
  await other.creation.saveDraft()
  // Publishing has to merge in the same way as saving: the opening remarks come from the other
  // form, which saved them just before.
  const agentId = await one.creation.publish()
  expect(app.service.state.agents.get(agentId ?? '')).toMatchObject({ name: '林夕夕', greeting: '晚上好' })
})

test('the unsaved text of a new agent is restored for its user only, until the user discards it', async () => {
  const first = await openNew()
  first.form.patch({ name: '写了三个小时' })
  first.close()
  await vi.waitFor(async () => expect(await kept()).toHaveLength(1))
  // Another user on the same device must not see the text. It has to stay in storage all the same,
  // because it is expected again after the first user signs back in.
  await app.signIn('13800000002')
  const other = await openNew()
  expect(other.form.draft.get().name).toBe('')
  other.close()
  await app.signIn('13800000001')
  const second = await openNew()
  expect([second.form.draft.get().name, second.creation.hasUnsavedChanges()]).toEqual(['写了三个小时', true])
  // Undoing the restoration empties the form and leaves nothing unsaved.
  second.creation.restored.undo()
  expect([second.form.draft.get().name, second.creation.hasUnsavedChanges()]).toEqual(['', false])
  second.form.patch({ name: '再来' })
  // `forget` has to win over the closing that follows. Otherwise the text typed after the undo
  // would be stored again.
  second.creation.forget()
  second.close()
  await vi.waitFor(async () => expect(await kept()).toEqual([]))
})

const OWN = '20001'
/**
 * Picks an agent of the given kind from the service and makes it the user's own. The result is the
 * service's own object, not a copy: tests change it to imitate another device, and read it after
 * saving to see what arrived.
 */
const findOwn = (kind: string) => {
  const agent = [...app.service.state.agents.values()].find((one) => one.kind === kind)
  if (!agent) throw new Error(kind)
  agent.authorId = OWN
  return agent
}

/**
 * When this returns, the agent's fields are in the form, but the commands may still be loading and
 * the display rules haven't been asked for. Tests that append to those lists wait for them first
 * or check the merging.
 */
async function openEdit(agentId: string) {
  const { page, close } = makePage()
  const edit = createAgentEdit(page, agentId)
  await edit.ready
  return { edit, close, form: edit.form }
}

test('an edited agent is saved, with its commands and rules only if they have changed', async () => {
  const agent = findOwn('STANDARD')
  agent.commands = [{ id: 'c1', name: '便签', prompt: '写一张便签', description: '', energy_cost: 2, is_enabled: true }]
  agent.displayRules = [{ findRegex: 'old', replaceWith: '' }]
  const { edit, form } = await openEdit(agent.id)
  await expect.poll(() => edit.commands.state.get().phase).toBe('loaded')
  expect(form.draft.get()).toMatchObject({ name: agent.name, isPrivate: false, commands: [{ name: '便签' }] })
  form.patch({ name: '新名字' })
  expect([await edit.save(), toastSlot.get()?.text]).toEqual([true, '保存成功，已重新提交审核'])
  expect(agent.name).toBe('新名字')
  // Changing the name must not send the lists: no request to save commands, and no PUT, the method
  // by which display rules are saved.
  expect([bodies('/agent/commands/save'), app.service.seen.filter(({ method }) => method === 'PUT')]).toEqual([[], []])

  // a rule that was imported with a command must not replace rules that haven't been loaded
  const next = await openEdit(agent.id)
  await expect.poll(() => next.edit.commands.state.get().phase).toBe('loaded')
  next.form.patch({ commands: [...next.form.draft.get().commands, command('心声')], isPrivate: true })
  next.form.importRules([{ ...NEW_RULE, findRegex: 'new' }])
  refuse('/agent/commands/save', '太忙了')
  // The fields of the agent are saved before the commands, so a refusal of the commands leaves
  // half of the work done. The message says so, and the next save sends what is left.
  expect([await next.edit.save(), next.edit.state.get()]).toMatchObject([
    false,
    { errorText: '资料已保存，但指令没保存成功：太忙了，请再点一次保存', saving: false },
  ])
  expect([await next.edit.save(), toastSlot.get()?.text]).toEqual([true, '保存成功，当前仅自己可见'])
  // The rules were never loaded in this form. Saving loads them first and adds the imported one
  // behind the existing one, so 'old' isn't lost.
  expect(agent.displayRules?.map(({ findRegex }) => findRegex)).toEqual(['old', 'new'])
  expect(agent.commands?.map(({ name }) => name)).toEqual(['便签', '心声'])
})

test('commands and rules that are removed after a lost answer are removed from the service, too', async () => {
  // The method is given because loading and saving can share a path. Just the saving should lose
  // its answer.
  const lose = (path: string, method: string, times: number) =>
    app.service.faults.add({ path, method, times, loseAnswer: true })
  const agent = findOwn('STANDARD')
  agent.commands = [{ id: 'c1', name: '便签', prompt: '写一张便签', description: '', energy_cost: 2, is_enabled: true }]
  agent.displayRules = [{ findRegex: 'old', replaceWith: '' }]
  const { edit, form } = await openEdit(agent.id)
  await expect.poll(() => edit.commands.state.get().phase).toBe('loaded')
  await edit.rules.ensure()
  const { commands, displayRules } = form.draft.get()
  form.patch({ displayRules: [...displayRules, { ...NEW_RULE, findRegex: 'new' }, NEW_RULE] })
  lose('/agent/display-regex', 'PUT', 2)
  // The service now has 'old' and 'new' although saving reports a failure. The unchanged
  // `NEW_RULE` is incomplete and isn't sent.
  expect([await edit.save(), agent.displayRules?.length]).toEqual([false, 2])
  // Takes 'new' out again. The form must remember that the service may already have it. Otherwise
  // the rule would look like an addition from another device and come back with the next load.
  form.patch({ displayRules: [...displayRules, NEW_RULE], commands: [...commands, command('心声'), command('', '想')] })
  lose('/agent/commands/save', 'POST', 2)
  expect([await edit.save(), agent.commands?.length]).toEqual([false, 2])
  // The same for the command that has just reached the service unheard. The nameless one stays, as
  // the user is still writing it.
  form.patch({ commands: [...commands, command('', '想')] })
  expect(await edit.save()).toBe(true)
  expect(agent.displayRules?.map(({ findRegex }) => findRegex)).toEqual(['old'])
  expect(agent.commands?.map(({ name }) => name)).toEqual(['便签'])
  // Two in the form and one on the service: saving doesn't remove an incomplete command from the
  // form.
  expect(form.draft.get().commands).toHaveLength(2)

  const creation = await openNew()
  creation.form.patch({ ...FILLED, commands: [command('心声')] })
  lose('/model/createModel', 'POST', 1)
  await creation.creation.publish()
  // Creating has the same problem: the lost request has already stored the command, so publishing
  // again must also send the now empty list.
  creation.form.patch({ commands: [] })
  const id = await creation.creation.publish()
  expect(app.service.state.agents.get(id ?? '')?.commands).toEqual([])
})

test("existing commands that couldn't be loaded are not overwritten", async () => {
  const agent = findOwn('STANDARD')
  agent.commands = [{ id: 'c1', name: '便签', prompt: '写一张便签', description: '', energy_cost: 2, is_enabled: true }]
  // Loading the commands tries twice, so two of the three faults make the first load fail. The
  // third is left for a later load, whose second try succeeds.
  app.service.faults.add({ path: '/agent/commands', times: 3, refuse: { code: 500, message: '忙' } })
  const { edit, form } = await openEdit(agent.id)
  await expect.poll(() => edit.commands.state.get().phase).toBe('failed')
  form.patch({ commands: [command('心声')] })
  // Saving the commands alone refuses to go on without the service's list, because it could
  // overwrite commands that the user has never seen. Saving the whole agent loads that list first
  // and keeps both.
  expect(await edit.saveCommands()).toBe('原有指令还没加载出来，请退出重进后再试')
  expect(await edit.save()).toBe(true)
  expect(agent.commands?.map(({ name }) => name)).toEqual(['便签', '心声'])
})

test("an agent can't be saved without a name or a picture", async () => {
  const agent = findOwn('STANDARD')
  const { edit, form } = await openEdit(agent.id)
  const { name, pictureUrl } = form.draft.get()
  // Puts the original name and picture back before applying the faulty field, so that one case
  // doesn't affect the next.
  const trySaving = async (fields: Partial<AgentDraft>) => {
    form.patch({ name, pictureUrl, ...fields })
    return [await edit.save(), edit.state.get().errorText, toastSlot.get()?.text]
  }
  expect(await trySaving({ name: ' ' })).toEqual([false, undefined, '请填写智能体姓名'])
  expect(await trySaving({ pictureUrl: '' })).toEqual([false, undefined, '请上传背景图片：它也是智能体的头像'])
  // Both faults are found before anything is sent.
  expect(bodies('/model/editModel')).toEqual([])
})

test("an agent can't be saved before it has loaded, and unsaved changes are restored", async () => {
  const agent = findOwn('STANDARD')
  refuse('/model/getEditModelInfo')
  const { edit, form, close } = await openEdit(agent.id)
  // After a failed load the form has no real content, so saving has to refuse instead of sending
  // empty fields.
  expect([edit.state.get(), await edit.save()]).toMatchObject([{ errorText: '获取智能体信息失败' }, false])
  await edit.load()
  form.patch({ motto: '改了很久的话' })
  refuse('/model/editModel')
  expect([await edit.save(), edit.state.get().errorText]).toEqual([false, '服务繁忙'])
  close()
  await vi.waitFor(async () => expect(await kept()).toHaveLength(1))
  // A new form for the same agent loads the service's version and puts the kept motto over it.
  const again = await openEdit(agent.id)
  expect(again.form.draft.get().motto).toBe('改了很久的话')
  await again.edit.save()
  // after saving, the earlier text can't be restored any more
  again.edit.restored.undo()
  expect(again.form.draft.get().motto).toBe('改了很久的话')
  await vi.waitFor(async () => expect(await kept()).toEqual([]))
})

test('editing a game card or a live card opens its own editor instead', async () => {
  const replace = vi.spyOn(router, 'replace').mockReturnValue()
  await openEdit(findOwn('GAME').id)
  await openEdit(findOwn('LIVE').id)
  // Just the location of each call is compared. Its other arguments don't matter here.
  expect(replace.mock.calls.map(([location]) => location)).toEqual(['/createCard', '/createLiveCard'])
})

const NOTE = { id: 'c1', name: '便签', prompt: '写一张便签', description: '', energy_cost: 2, is_enabled: true }
/**
 * Gives undefined for an undefined list, so a comparison fails with a readable difference instead
 * of an exception.
 */
const namesOf = (list: readonly { name?: unknown }[] | undefined) => list?.map(({ name }) => name)

/** Changes an agent and leaves without saving. Returns a function that opens the form again. */
async function leaveAndReturn(agentId: string, change: (form: Awaited<ReturnType<typeof openEdit>>['form']) => void) {
  const { edit, form, close } = await openEdit(agentId)
  // `change` appends to the commands that are in the form, so it has to run after loading has
  // ended. A failed load is accepted as well.
  await expect.poll(() => edit.commands.state.get().phase).not.toBe('loading')
  change(form)
  close()
  // The text must be in storage before the form is opened again. The length of one also means that
  // no other form may have kept text at this point.
  await vi.waitFor(async () => expect(await kept()).toHaveLength(1))
  return () => openEdit(agentId)
}

test.each(['while the form is open', 'while unsaved changes are stored on this device'])(
  'changes from another device are kept, field by field and entry by entry: %s',
  async (when) => {
    const agent = findOwn('STANDARD')
    agent.commands = [NOTE]
    agent.form = { world_book: [{ keywords: [], content: '渡口' }] }
    // Adds to the lists instead of replacing them, so the entries loaded from the service stay in
    // front of the new ones.
    const write = ({ draft, patch }: Awaited<ReturnType<typeof openEdit>>['form']) => {
      const { worldBook, commands } = draft.get()
      const entry = { keywords: [], secondaryKeywords: [], content: '这边' }
      patch({ motto: '这边', worldBook: [...worldBook, entry], commands: [...commands, command('这边')] })
    }
    // Both cases return a function that leads back to the form: either the one that stayed open,
    // or a new one that restores the stored changes. The other device writes between these two
    // steps.
    const open = async () => {
      if (when !== 'while the form is open') return leaveAndReturn(agent.id, write)
      const opened = await openEdit(agent.id)
      await expect.poll(() => opened.edit.commands.state.get().phase).toBe('loaded')
      write(opened.form)
      return async () => opened
    }
    const comeBack = await open()
    agent.introduction = '那边'
    agent.form = { world_book: [{ keywords: [], content: '那边' }] }
    // The other device has removed the old command and added one with another id. The old command
    // is still in this form, but it isn't a change made here.
    agent.commands = [{ ...NOTE, id: 'c2', name: '那边' }]

    const { edit } = await comeBack()
    expect(await edit.save()).toBe(true)
    expect([agent.introduction, agent.form?.model_motto]).toEqual(['那边', '这边'])
    const worldBook = agent.form?.world_book as { content: string }[]
    // The entry that both sides started from is gone, because the other device removed it and this
    // form left it alone. The form's own entry comes first, then the one that is new on the
    // service.
    expect(worldBook.map(({ content }) => content)).toEqual(['这边', '那边'])
    expect(namesOf(agent.commands)).toEqual(['这边', '那边'])
  },
)

test('a text that another device has changed, too, is only replaced if the author agrees', async () => {
  const agent = findOwn('STANDARD')
  const { edit, form } = await openEdit(agent.id)
  // The service's text changes after the form was loaded, and then the form changes the same
  // field. Neither version can be taken without losing text, so the author has to decide.
  agent.introduction = '那边写了很久'
  form.patch({ introduction: '这边' })
  vi.mocked(confirmInDialog).mockResolvedValueOnce(false)
  // Declining cancels the save as a whole and leaves the service as it was. The change stays in
  // the form, so the next save asks again.
  expect([await edit.save(), agent.introduction]).toEqual([false, '那边写了很久'])
  vi.mocked(confirmInDialog).mockResolvedValueOnce(true)
  expect([await edit.save(), agent.introduction]).toEqual([true, '这边'])

  const { creation } = await openNew()
  creation.form.patch({ ...FILLED, motto: '' })
  await creation.saveDraft()
  const [draft] = app.service.state.agentDrafts.values()
  // Writes directly into the stored draft, as another device would. The empty object just
  // satisfies the types: if there were no draft, the expectation below would fail.
  Object.assign(draft?.form ?? {}, { model_introduction: '那边写了很久' })
  creation.form.patch({ introduction: '这边' })
  vi.mocked(confirmInDialog).mockResolvedValueOnce(false)
  expect([await creation.saveDraft(), draft?.form.model_introduction]).toEqual([false, '那边写了很久'])
  // the author is asked once, also if something is missing then
  vi.mocked(confirmInDialog).mockClear().mockResolvedValueOnce(true)
  // The author agrees to the replacement, but the motto is still empty and nothing is created. The
  // consent has to last until the second attempt, which must not ask again.
  await creation.publish()
  creation.form.patch({ motto: '补上' })
  expect([typeof (await creation.publish()), vi.mocked(confirmInDialog).mock.calls.length]).toEqual(['string', 1])
})

test('discarding restored changes keeps what the user has typed since', async () => {
  const agent = findOwn('STANDARD')
  agent.commands = [NOTE]
  const { motto } = (await openEdit(agent.id)).form.draft.get()
  // Also clears the music, so the kept changes contain a field whose new value is undefined.
  const comeBack = await leaveAndReturn(agent.id, (form) => form.patch({ motto: '新的话', music: undefined }))
  const { edit, form } = await comeBack()
  await expect.poll(() => edit.commands.state.get().phase).toBe('loaded')
  form.patch({ name: '刚写的' })
  // Undoing works field by field: the motto goes back to the service's value, while the name typed
  // after the restoration stays.
  edit.restored.undo()
  expect(form.draft.get()).toMatchObject({ motto, name: '刚写的', commands: [{ name: '便签' }] })
  expect(edit.commands.isChanged()).toBe(false)
})

test('restored commands and rules are saved together with the existing ones, without duplicates', async () => {
  const agent = findOwn('STANDARD')
  agent.commands = [NOTE]
  agent.displayRules = [{ findRegex: 'old', replaceWith: '' }]
  const comeBack = await leaveAndReturn(agent.id, (form) => {
    form.patch({ commands: [...form.draft.get().commands, command('心声'), command('', '写到一半')] })
    // the agent's own rules haven't been loaded
    form.importRules([{ ...NEW_RULE, findRegex: 'new' }])
  })
  // Both tries of the first load fail, so the commands are restored without the service's list to
  // compare with.
  app.service.faults.add({ path: '/agent/commands', times: 2, refuse: { code: 500, message: '忙' } })
  const { edit, form } = await comeBack()
  // The existing command is shown although loading failed, because the stored list contained it.
  // It must not be doubled when the list does arrive during saving.
  expect(namesOf(form.draft.get().commands)).toEqual(['便签', '心声', ''])
  expect(await edit.save()).toBe(true)
  expect(namesOf(agent.commands)).toEqual(['便签', '心声'])
  expect(agent.displayRules?.map(({ findRegex }) => findRegex)).toEqual(['old', 'new'])
  // The nameless command can't be sent, so the list still counts as unsaved, with all three
  // entries.
  expect(edit.commands.findUnsaved()?.list).toHaveLength(3)
  // commands can be discarded separately
  const { motto } = form.draft.get()
  form.patch({ motto: '还要' })
  edit.discardCommands()
  const read = async () => JSON.parse((await devicePrefs.readText((await kept())[0] ?? '')) ?? '{}')
  // The commands are gone from storage, but the motto is kept together with the value it had on
  // the service. That earlier value is needed to notice a change from another device later.
  await vi.waitFor(async () => expect(await read()).toEqual({ motto: '还要', savedBefore: { motto } }))
})

test('imported rules beyond the limit of 20 are left out, and the agent is still saved', async () => {
  const agent = findOwn('STANDARD')
  agent.displayRules = Array.from({ length: 19 }, (_, place) => ({ findRegex: `r${place}`, replaceWith: '' }))
  const { edit, form, close } = await openEdit(agent.id)
  // The 19 existing rules aren't loaded yet, so the excess shows when saving brings them in: 19
  // and 3 make 22, the first 20 are kept and 2 are reported.
  form.importRules(['a', 'b', 'c'].map((findRegex) => ({ ...NEW_RULE, findRegex })))
  expect([await edit.save(), snackSlot.get()?.text]).toEqual([true, '正则规则最多 20 条，有 2 条没装上'])
  expect(agent.displayRules).toHaveLength(20)
  close()
})

const findMade = () => [...app.service.state.agents.values()].filter(({ name }) => name === '林夕')
const drafts = () => [...app.service.state.agentDrafts.values()].map(({ form }) => form.model_motto)
/**
 * Reads the motto from a newly opened edit form, so the result includes unsaved text restored from
 * the device. To see what the service has, tests read `form.model_motto` of the agent instead.
 */
const mottoIn = async (agentId: string) => (await openEdit(agentId)).form.draft.get().motto

/**
 * Opens a draft and tries to create an agent from it. The answer gets lost, and the user changes the text afterwards.
 */
async function writeOnUnheard(fault: object = { loseAnswer: true }) {
  // Saves a draft and opens it again by its id, so that the failed publishing concerns an existing
  // draft and not a new form.
  const first = await openNew()
  first.form.patch(FILLED)
  await first.creation.saveDraft()
  first.close()
  const id = [...app.service.state.agentDrafts.keys()].at(-1) ?? ''
  const next = await openNew(id)
  app.service.faults.add({ path: '/model/createModel', times: 1, ...fault })
  expect(await next.creation.publish()).toBeUndefined()
  next.form.patch({ motto: '又写了很久' })
  return { ...next, id }
}

/** Opens the draft box. `forms` are the forms that the test opens from it. */
async function openBox() {
  const forms: Awaited<ReturnType<typeof openNew>>[] = []
  // The draft box opens a draft by navigating. Here the navigation opens a form with the id from
  // the second argument and collects it in `forms`, an array that goes on filling after this
  // function has returned.
  vi.spyOn(router, 'push').mockImplementation(async (...[, draftId]) => {
    forms.push(await openNew(draftId as string))
  })
  const box = createDraftBox(makePage().page, async () => true)
  await box.drafts.ensure()
  const rows = box.drafts.state.get().value ?? []
  return { box, rows, forms }
}

test.each(['save as a draft', 'come back through the draft box', 'come back to the open form'])(
  'changes after a lost answer are restored in the editor of the created agent: %s',
  async (way) => {
    const replace = vi.spyOn(router, 'replace').mockReturnValue()
    const { creation, close, id } = await writeOnUnheard()
    if (way === 'save as a draft') {
      // The draft became an agent when it was published, so it can't be saved as a draft any more.
      // The text has to go to the edit form instead.
      expect(await creation.saveDraft()).toBe(false)
      close()
    } else {
      close()
      await vi.waitFor(async () => expect(await devicePrefs.readText((await kept())[0] ?? '')).toContain('很久'))
    }
    if (way === 'come back to the open form') await openNew(id)
    if (way === 'come back through the draft box') {
      const { box, rows } = await openBox()
      // The row shows the fields of the agent, although the service has no draft any more. It
      // comes from the text kept on the device.
      expect(rows).toMatchObject([{ name: '林夕', introduction: '图书管理员' }])
      for (const row of rows) await box.open(row)
      expect(box.drafts.state.get().value).toEqual([])
    }
    // Whichever way the user takes, the form or the box leads to the edit page exactly once.
    expect(replace.mock.calls).toEqual([['/editAgent', findMade()[0]?.id]])
    expect([findMade().length, drafts()]).toEqual([1, []])
    // The first value is the service's and still the old one. The second is what the author sees
    // in the edit form, so the later text is restored there but not yet saved.
    expect([findMade()[0]?.form?.model_motto, await mottoIn(findMade()[0]?.id ?? '')]).toEqual(['轻声些', '又写了很久'])
  },
)

test('a draft whose agent could not be created is not duplicated, and can be published later', async () => {
  // Unlike a lost answer, this refusal leaves no agent behind. The draft still exists and takes
  // the changed text.
  const { creation } = await writeOnUnheard({ refuse: { code: 503, status: 503 } })
  expect([await creation.saveDraft(), drafts(), findMade()]).toEqual([true, ['又写了很久'], []])
  expect((await openBox()).rows.map(({ left }) => left)).toEqual([undefined])
  expect([typeof (await creation.publish()), drafts(), findMade().length]).toEqual(['string', [], 1])
})

test('changes to a draft are kept if its agent is created late and the service deletes the draft', async () => {
  // The request takes effect later than the failure is reported. Saving the draft therefore still
  // works, and then the late creation deletes that draft along with the newest text.
  const { creation, close } = await writeOnUnheard({ arrivesAfter: 500 })
  expect([await creation.saveDraft(), drafts()]).toEqual([true, ['又写了很久']])
  close()
  await vi.waitFor(() => expect(drafts()).toEqual([]))
  const { box, rows } = await openBox()
  for (const row of rows) await box.open(row)
  // One row leads to the one agent, and its edit form has the text that was deleted with the
  // draft.
  expect([rows.length, findMade().length, await mottoIn(findMade()[0]?.id ?? '')]).toEqual([1, 1, '又写了很久'])
})

test.each([
  ['was deleted since then', undefined],
  ['was never created and its draft was deleted', { refuse: { code: 503, status: 503 } }],
])('unsaved changes are restored in a new form if the agent %s', async (_what, fault) => {
  // For the first case `fault` is undefined, so the default applies and the answer gets lost.
  const { close } = await writeOnUnheard(fault)
  close()
  await vi.waitFor(async () => expect(await devicePrefs.readText((await kept())[0] ?? '')).toContain('很久'))
  // In the second case no agent was made, and deleting the empty id does nothing.
  app.service.state.agents.delete(findMade()[0]?.id ?? '')
  app.service.state.agentDrafts.clear()
  const { box, rows, forms } = await openBox()
  for (const row of rows) await box.open(row)
  // Neither the agent nor the draft exists now, so a change of the motto alone would be useless.
  // The whole text has to be restored from the device.
  expect(forms.map(({ form }) => form.draft.get())).toMatchObject([{ ...FILLED, motto: '又写了很久' }])
  expect([await forms[0]?.creation.saveDraft(), drafts(), findMade()]).toEqual([true, ['又写了很久'], []])
})

test('unsaved changes to a draft survive network errors, and are not shown to another user', async () => {
  const { creation, close } = await writeOnUnheard()
  // Without the list of agents the form can't tell whether its agent exists. Saving has to fail
  // then, because a new draft could duplicate the agent.
  refuse('/model/getMyModel')
  expect([await creation.saveDraft(), drafts()]).toEqual([false, []])
  // the text is in an open form
  expect((await openBox()).rows).toEqual([])
  close()
  // If the list of drafts can't be loaded, no kept text is offered either, but it mustn't be
  // deleted.
  refuse('/model/getDraftList')
  expect((await openBox()).rows).toEqual([])
  await app.signIn('13800000002')
  expect((await openBox()).rows).toEqual([])
  await app.signIn('13800000001')
  const first = await openBox()
  // The lookup fails again, this time while the row is being opened. The text is then shown in a
  // draft form instead of being lost.
  refuse('/model/getMyModel')
  for (const row of first.rows) await first.box.open(row)
  expect(first.forms.map(({ form }) => form.draft.get().motto)).toEqual(['又写了很久'])
  first.forms[0]?.close()
  const { box, rows } = await openBox()
  for (const row of rows) await box.remove(row)
  // Removing the row deletes the kept text, but not the agent that was created from the draft.
  expect([box.drafts.state.get().value, await kept(), findMade().length]).toEqual([[], [], 1])
})

test('unsaved text is deleted from the device if the created agent already has all of it', async () => {
  const { form, close } = await writeOnUnheard()
  // Puts back the motto that was published, so the kept text holds nothing that the created agent
  // doesn't have. The draft box can then delete it without asking.
  form.patch({ motto: '轻声些' })
  close()
  await vi.waitFor(async () => expect(await kept()).toHaveLength(1))
  expect((await openBox()).rows).toEqual([])
  await vi.waitFor(async () => expect(await kept()).toEqual([]))
})

test('changes to a draft that was deleted on another device can be saved as a new draft', async () => {
  const open = async (name: string) => {
    const first = await openNew()
    first.form.patch({ name })
    await first.creation.saveDraft()
    first.form.patch({ motto: '写下去' })
    // Deletes the drafts on the service while the form still has an unsaved motto, as if another
    // device had done it.
    app.service.state.agentDrafts.clear()
    return first
  }
  const { creation, close } = await open('在写')
  expect([await creation.saveDraft(), drafts()]).toEqual([true, ['写下去']])
  close()
  const left = await open('留下')
  left.close()
  const other = await openNew()
  other.form.patch({ name: '另一个' })
  other.close()
  // Two texts are kept now: the change to the deleted draft, and the form that was never saved as
  // a draft.
  await vi.waitFor(async () => expect(await kept()).toHaveLength(2))
  const { box, rows, forms } = await openBox()
  for (const row of rows) await box.open(row)
  // One form is opened, since the text of the new agent isn't listed in the draft box. The name is
  // empty because it had been saved: the device kept just the unsaved motto, and the saved name
  // went with the draft.
  expect(forms.map(({ form }) => form.draft.get())).toMatchObject([{ name: '', motto: '写下去' }])
  // after the form was closed again, the text is still there
  forms[0]?.close()
  expect((await openBox()).rows).toHaveLength(1)
})

test("fields of a draft that the service doesn't store are kept on the device, and don't count as unsaved", async () => {
  const { creation, form, close } = await openNew()
  // The music and a command without a name are the fields in question. The service takes the draft
  // without them.
  form.patch({ name: '林夕', music: { id: 'm', name: '雨' }, commands: [command('', '写到一半')] })
  await creation.saveDraft()
  const id = [...app.service.state.agentDrafts.keys()].at(-1)
  close()
  // The draft comes from the service and these fields from the device. They can't be saved any
  // further, so they mustn't trigger a warning about unsaved changes.
  const again = await openNew(id)
  expect([again.form.draft.get().commands, again.creation.hasUnsavedChanges()]).toMatchObject([
    [{ prompt: '写到一半' }],
    false,
  ])
  again.form.patch({ music: undefined })
  again.close()
  // JSON leaves out undefined values, so the removal of the music is stored as null. Without it,
  // the earlier music would come back when the draft is opened.
  await vi.waitFor(async () => expect(await devicePrefs.readText((await kept())[0] ?? '')).toContain('"music":null'))
  expect((await openNew(id)).form.draft.get()).toMatchObject({ music: undefined, name: '林夕' })
})
