/*
 * Runs the feature for the user's own agents against a test service: list and search, removal,
 * creation, editing, and drafts on the device and in the account. A typical test opens a form with
 * openNew or openFilled, adds a fault so that a request is refused, held back or loses its answer,
 * and acts through the form. It then compares the toast, the requests that the service has seen
 * and the service's own state. Toast and kept work are shared between tests, so both are cleared
 * before each one.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { runTestService } from '@/core/testKit'
import { openTestPage } from '@/core/testPage'
import { devicePrefs } from '@/platform/prefs'
import { NO_VOICE } from '@/shared/records/voiceMix'
import { toastSlot } from '@/ui/feedback/slots'
import { fetchManagedAgents } from './api'
import { createFriendCreation } from './create/createFriend'
import { createFriendEdit } from './edit/editFriend'
import { findFault } from './form/draftChecks'
import { EMPTY_DRAFT, type FriendAgentDraft, NEW_DRAFT } from './form/friendAgentDraft'
import type { FormTools } from './form/friendAgentForm'
import { readFriendAgent, readStoredDraft, unwrapAgentRecord, writeStoredDraft } from './form/friendAgentJson'
import { changeLabel, findAgents, readManagedAgents } from './manage/managedAgent'
import { managedAgents, removals } from './manage/managedAgents'
import { describeChecks } from './manage/reviewNotices'

const app = runTestService()
// not after each test: its page saves the form once more when it closes
beforeEach(async () => {
  toastSlot.clear()
  // Without this, openNew would restore what the form of an earlier test has kept on the device.
  for (const key of await devicePrefs.keys('kept_work')) await devicePrefs.remove(key)
})
const said = () => toastSlot.get()?.text
/**
 * Lists what reached the service at one path, so an empty list proves that nothing was sent.
 */
const bodies = (path: string) =>
  app.service.seen.filter((request) => request.path === path).map(({ body }) => body as Record<string, unknown>)

/**
 * What a new agent needs, apart from the two pictures that openFilled adds. The name has spaces
 * around it, and the created agent is expected without them.
 */
const FILLED: Partial<FriendAgentDraft> = {
  name: ' 林小夏 ',
  setting: '温柔的守夜人',
  introduction: '陪你到天亮',
  phoneNumber: '13912345678',
  voice: { weights: [{ voiceId: 'V02', weight: 100 }], speed: 1, pitch: 0 },
}

/**
 * Stands in for picking, cropping and uploading. The picked files are called 1.jpg, 2.jpg and so
 * on, and the crop of 2.jpg counts as cancelled. uploadImage is a spy, so that a test can count
 * the uploads.
 */
function makeTools(picked = 1) {
  const uploadImage = vi.fn(async (file: File) => `https://p/${file.name}`)
  const openAddress = (file: File) => `blob:${file.name}`
  const tools: FormTools = {
    pick: async () => Array.from({ length: picked }, (_, place) => new File(['x'], `${place + 1}.jpg`)),
    crop: async (file) => (file.name === '2.jpg' ? undefined : file),
    fields: { uploadImage, openAddress, closeAddress: () => {} },
  }
  return { tools, uploadImage }
}

/**
 * Waits for ready, so that loading and restoring a draft is over before a test changes the form.
 */
async function openNew(picked?: number) {
  const { tools, uploadImage } = makeTools(picked)
  const page = openTestPage()
  const creation = createFriendCreation(page, tools)
  await creation.ready
  return { creation, form: creation.form, page, uploadImage }
}

async function openFilled() {
  const opened = await openNew()
  opened.form.patch(FILLED)
  await opened.form.choosePicture('avatar', 'gallery')
  await opened.form.choosePicture('background', 'camera')
  return opened
}

/**
 * Asks the service's state and not the app's list, so it shows what has really been created. The
 * prefix finds 林小夏二 and 林小夏三, too.
 */
const ownAgents = () => [...app.service.state.agents.values()].filter(({ name }) => name.startsWith('林小夏'))

test("reads and searches the user's agents, with their visibility, last change and reviews", () => {
  // The first agent is private although isPublic is true, because status 5 goes first. The third
  // has its 0 in status, which isn't read as a review status, so it isn't 审核中. The last entry has
  // no id and is left out, which makes five agents of six entries.
  const agents = readManagedAgents({
    data: {
      list: [
        { id: 1, audit_status: '5', isPublic: true, name: 'ABC助手', content_review_state: '0', side_summary_state: 2 },
        { id: 2, status: 'PUBLIC', tags: '雨，夜 猫', updated_at: '2026-03-13 09:05:30' },
        { id: 3, status: 0, content_review_state: 2 },
        { id: 4, pre_status: 0, side_summary_state: 3 },
        { id: 5, pre_status: 2, updatedAt: '上周' },
        { name: '没有号码' },
      ],
    },
  })
  expect(agents.map(({ visibility }) => visibility)).toEqual(['私密', '公开', '私密', '审核中', '审核不通过'])
  // Three agents have no time and get 刚刚. The 90 seconds of the second count as one minute, and
  // 上周, which is no time, is shown as it is.
  expect(agents.map((agent) => changeLabel(agent, new Date('2026-03-13T09:07:00')))).toEqual([
    '刚刚',
    '1分钟前',
    '刚刚',
    '刚刚',
    '上周',
  ])
  // R is the parameter list of findAgents without the agents, so find takes just the filter and
  // the query.
  const find = (...wanted: Parameters<typeof findAgents> extends [unknown, ...infer R] ? R : never) =>
    findAgents(agents, ...wanted).map(({ agentId }) => agentId)
  // The query is trimmed and its case ignored, so " abc " finds ABC助手. The second agent has the
  // tag 夜 but is public, so the search among the private ones finds nothing.
  expect([find('全部', ' abc '), find('公开', '夜 猫'), find('私密', '夜')]).toEqual([['1'], ['2'], []])
  // The third agent has a content state of 2, but its status isn't 5, so that state is ignored.
  // The fourth isn't private either, yet its command state is told.
  expect(agents.map((agent) => describeChecks(agent)?.text)).toEqual([
    '私密·检查中 · 有指令未通过',
    undefined,
    undefined,
    '有指令复核中',
    undefined,
  ])
})

test('an agent is deleted or released once when the answer is lost, and stays if the service refuses', async () => {
  await managedAgents.refresh()
  const [first, second] = managedAgents.state.get().value ?? []
  if (!first || !second) throw new Error('no agents')
  // After a refusal, start looks whether the agent is gone anyway. It is still in the list, so the
  // service's message is shown and all 7 agents stay.
  app.service.faults.add({ path: '/phone/deleteDezIV', times: 1, refuse: { code: 403, message: '它正在比赛' } })
  await removals.start(first, 'delete')
  expect([said(), managedAgents.state.get().value?.length]).toEqual(['它正在比赛', 7])
  app.service.faults.add({ path: '/phone/deleteDezIV', times: 1, loseAnswer: true })
  // The first call enters its removal in the state before it waits for anything, so the second one
  // finds the entry and returns without sending a release.
  await Promise.all([removals.start(first, 'delete'), removals.start(first, 'release')])
  expect([said(), await fetchManagedAgents()]).toMatchObject([`已删除 ${first.name}`, { length: 6 }])
  // the answer gets lost, and the list can't be loaded either
  app.service.faults.add({ path: '/phone/releaseDezIV', times: 1, loseAnswer: true })
  // This fault has no times, so the list keeps failing until hide is called.
  const hide = app.service.faults.add({ path: '/phone/getDezIVManageList', refuse: { code: 502, status: 502 } })
  // With isPrivate false the toast says 已释放. For a private agent, a release is reported as 已删除.
  await removals.start({ ...second, isPrivate: false }, 'release')
  expect(said()).toContain('没有收到结果')
  hide()
  // The first release had worked without the app knowing. Repeating it is reported as a success,
  // and the list shrinks from 6 to 5.
  await removals.start({ ...second, isPrivate: false }, 'release')
  expect(said()).toBe(`已释放 ${second.name}`)
  expect(managedAgents.state.get().value).toHaveLength(5)
})

test('the next user is not told about an agent that the previous user has deleted', async () => {
  await managedAgents.refresh()
  const [agent] = managedAgents.state.get().value ?? []
  if (!agent) throw new Error('no agents')
  // Becomes the resolver of until, so that the test decides when the held deletion goes on.
  let look = () => {}
  const until = new Promise<void>((resolve) => {
    look = resolve
  })
  app.service.faults.add({ path: '/phone/deleteDezIV', times: 1, until })
  const going = removals.start(agent, 'delete')
  // The request has to be under way before the user changes, or the test would not cover a removal
  // that outlives its session.
  await vi.waitFor(() => expect(bodies('/phone/deleteDezIV')).toHaveLength(1))
  // Signing in changes the session generation that start has remembered. It compares the two
  // before it touches the list or shows a toast.
  await app.signIn('13800000002')
  look()
  await going
  // The new user sees no toast, and the old removal has put nothing into their list, which hasn't
  // been loaded yet.
  expect([said(), managedAgents.state.get().loaded]).toEqual([undefined, false])
  // The deletion itself did take place, although nobody was told.
  expect(app.service.state.agents.has(agent.agentId)).toBe(false)
})

test('creating an agent shows one missing entry at a time', async () => {
  const { creation, form } = await openNew()
  const faults: (string | undefined)[] = []
  // The patches add up: each attempt keeps the earlier entries, so the next message is about the
  // next thing that is missing.
  const attempt = async (change: Partial<FriendAgentDraft>) => {
    form.patch(change)
    await creation.create()
    faults.push(said())
  }
  await attempt({})
  await attempt({ avatarUrl: 'a.jpg' })
  await attempt({ backgroundUrl: 'b.jpg' })
  // The emoji consists of three code points and takes 5 UTF-16 units, but counts as one character.
  // Therefore 5000 of them pass, though their length is 25000, and 5001 don't.
  await attempt({ name: '夏', setting: '👩‍👧'.repeat(5001) })
  await attempt({ setting: '👩‍👧'.repeat(5000) })
  // This number has 11 digits but starts with 2. The next attempt shows that spaces around a valid
  // number don't matter.
  await attempt({ introduction: '简介', phoneNumber: '23912345678' })
  await attempt({ phoneNumber: ' 13912345678 ' })
  expect(faults).toEqual([
    '请上传智能体头像',
    '请上传主页背景图片',
    '请填写智能体名称',
    '智能体设定不能超过 5000 字',
    '请填写智能体介绍',
    '请填写1开头的11位智能体手机号',
    '请为智能体设置语音',
  ])
  // Besides the text, findFault names the part of the form that the fault belongs to.
  expect(findFault({ ...EMPTY_DRAFT, ...FILLED, voice: NO_VOICE })).toEqual({
    text: '请为智能体设置语音',
    part: 'voice',
  })
  // None of the seven attempts has sent a request.
  expect(bodies('/phone/createDezIV')).toEqual([])
})

test("an agent is created once, even if the service's answer is lost", async () => {
  const { creation, form } = await openFilled()
  // This tag is typed but not added to the list. Creating the agent takes it along, trimmed, after
  // the tags that the draft already has.
  form.newTag.set(' 夜班 ')
  app.service.faults.add({ path: '/phone/createDezIV', times: 1, loseAnswer: true })
  // The lost answer doesn't keep create from returning the agent with its id. The next check also
  // fails if there is a second agent, since the lengths must match.
  expect(await creation.create()).toMatchObject({ agentId: ownAgents()[0]?.id, name: '林小夏' })
  expect(ownAgents()).toMatchObject([{ avatarUrl: 'https://p/1.jpg', tags: ['陪伴', '剧情', '夜班'] }])
})

test('if it is unknown whether an agent was created, the next attempt changes it instead of creating another', async () => {
  const older = await openFilled()
  // The older agent has the same name as the new one and differs from it in the phone number.
  older.form.patch({ phoneNumber: '13912345670' })
  await older.creation.create()
  older.page.close()
  // Drops the loaded list, so that the creation below starts without one.
  managedAgents.reset()
  // creating an agent doesn't wait for the list
  const heal = app.service.faults.add({ path: '/phone/getDezIVManageList', refuse: { code: 502, status: 502 } })
  const { creation, form } = await openFilled()
  app.service.faults.add({ path: '/phone/createDezIV', times: 1, loseAnswer: true })
  // Neither the answer nor the list can tell whether the agent exists, so the attempt ends without
  // a result.
  expect(await creation.create()).toBeUndefined()
  expect(said()).toContain('不会重复创建')
  form.patch({ introduction: '换了一句' })
  // The list still fails, so the question stays open and this attempt must not create anything.
  expect(await creation.create()).toBeUndefined()
  heal()
  // Now the list shows the agent from the first attempt, and this one changes its introduction.
  // There are two agents in the end, and the older one is as it was.
  expect(await creation.create()).toMatchObject({ agentId: ownAgents()[1]?.id })
  expect(ownAgents()).toMatchObject([{ introduction: '陪你到天亮' }, { introduction: '换了一句' }])
})

test('an agent that was created without a confirmation is not overwritten by the next one', async () => {
  const { creation, page } = await openFilled()
  const hide = app.service.faults.add({ path: '/phone/getDezIVManageList', refuse: { code: 502, status: 502 } })
  app.service.faults.add({ path: '/phone/createDezIV', times: 1, loseAnswer: true })
  // The agent now exists, but the form closes without knowing it. What the form has kept is what
  // the next visit starts from.
  await creation.create()
  page.close()
  hide()
  // another device has saved a draft in the account meanwhile
  const more = { draftType: 'AGENT_CREATE', targetId: 'CURRENT', displayName: '', avatarUrl: null, updatedAt: 0 }
  const content = JSON.stringify({ setting: '爱喝姜茶' })
  app.service.state.phone.keepDraft('20001', { ...more, content, clientRevision: 1 })
  // This visit learns from the list that the agent exists and says so. The setting from the
  // account and the one from the device are both kept, the account's first.
  const busy = await openNew()
  expect([said(), busy.form.read().setting]).toEqual([
    '「林小夏」已经创建成功，之后写的内容还在这里',
    '爱喝姜茶\n温柔的守夜人',
  ])
  busy.page.close()

  // the user creates another agent, and the next visit can't find out whether that has worked
  const again = await openFilled()
  again.form.patch({ name: '林小夏二', phoneNumber: '13912345679' })
  const hideAgain = app.service.faults.add({ path: '/phone/getDezIVManageList', refuse: { code: 502, status: 502 } })
  app.service.faults.add({ path: '/phone/createDezIV', times: 1, loseAnswer: true })
  await again.creation.create()
  again.page.close()
  // Opened while the list still fails, so this visit can't settle what became of 林小夏二.
  const last = await openNew()
  hideAgain()
  // Name and number differ from those of the open attempt, so this has to become a third agent and
  // not a change of the second.
  last.form.patch({ name: '林小夏三', phoneNumber: '13912345670' })
  await last.creation.create()
  expect(ownAgents().map(({ name }) => name)).toEqual(['林小夏', '林小夏二', '林小夏三'])
})

test('two pages with the same draft keep the texts of both', async () => {
  // Both pages are open before either has saved, so neither knows the other's text.
  const [first, second] = [await openNew(), await openNew()]
  first.form.patch({ setting: '守夜人' })
  await first.creation.saveDraft()
  second.form.patch({ setting: '姜茶', signature: '晚安' })
  await second.creation.saveDraft()
  // The two settings are joined with a line break, the saved one first. Only the second page has
  // written a signature, so there is nothing to join.
  expect(second.form.read()).toMatchObject({ setting: '守夜人\n姜茶', signature: '晚安' })
  // the first page creates its agent, which doesn't contain what the second one has saved
  first.form.patch({ ...FILLED, avatarUrl: 'a.jpg', backgroundUrl: 'b.jpg' })
  await first.creation.create()
  // Creating the agent leaves the account's draft in place, because 姜茶 would be lost with it.
  expect(app.service.state.phone.draftsOf('20001')).toMatchObject([{ content: expect.stringContaining('姜茶') }])
})

test("a draft is saved to the account with its pictures, and doesn't replace one that could not be loaded", async () => {
  const first = await openFilled()
  await first.creation.saveDraft()
  // Saving again uploads nothing new: the count stays at 2, one for each picture.
  await first.creation.saveDraft()
  expect([said(), first.uploadImage.mock.calls.length]).toEqual(['草稿已保存到账号', 2])
  first.page.close()

  // Fails just once, so opening the form misses the draft while the later save can reach it.
  app.service.faults.add({ path: '/deziv/drafts/item', times: 1, refuse: { code: 500 } })
  const second = await openNew()
  // The form can be used at once, but remembers that the account's draft is missing.
  expect(second.creation.state.get()).toMatchObject({ loading: false, isDraftMissing: true })
  second.form.patch({ signature: '新写的', setting: '爱喝姜茶' })
  await second.form.addFeatured('camera')
  await second.creation.saveDraft()
  // Saving has fetched the missing draft and merged it: the account's setting comes first, its
  // pictures are back, and the new signature and featured picture are kept.
  expect(second.form.read()).toMatchObject({
    ...FILLED,
    setting: '温柔的守夜人\n爱喝姜茶',
    signature: '新写的',
    avatarUrl: 'https://p/1.jpg',
    featured: [{ url: 'https://p/1.jpg' }],
  })
  expect(await second.creation.create()).toBeDefined()
  // That one upload is the featured picture. The avatar and the background came from the draft
  // with their addresses.
  expect(second.uploadImage).toHaveBeenCalledTimes(1)
  // Here the agent contains all that the draft had, so the draft is removed from the account.
  expect(app.service.state.phone.draftsOf('20001')).toEqual([])
})

test("text that was written while the account's draft could not be loaded is added to it at the next visit", async () => {
  const first = await openNew()
  first.form.patch({ setting: '守夜人' })
  await first.creation.saveDraft()
  first.page.close()
  const hide = app.service.faults.add({ path: '/deziv/drafts/item', refuse: { code: 500 } })
  const blind = await openNew()
  blind.form.patch({ setting: '姜茶' })
  // Closing keeps the text on the device, where the next visit finds it.
  blind.page.close()
  hide()
  const next = await openNew()
  expect(next.form.read().setting).toBe('守夜人\n姜茶')
  // Undoing takes away only what came from the device. The account's draft stays in the form.
  next.creation.restored.undo()
  expect(next.form.read().setting).toBe('守夜人')
})

test('the form opens even if the stored draft is damaged or from another version of the app', async () => {
  const key = 'kept_work_v1:20001:friend-create'
  // Texts are written as they are, which allows broken JSON. Other values are turned into JSON
  // first.
  const write = (kept: unknown) => devicePrefs.write(key, typeof kept === 'string' ? kept : JSON.stringify(kept))
  // Covers a list with a null in it, broken JSON, a list in place of an object, and fields of
  // wrong types next to a usable one.
  for (const kept of [
    { featured: [null] },
    '{',
    [],
    { featured: 'x', tags: { a: 1 }, voice: null, signature: '晚安' },
  ]) {
    await write(kept)
    const { creation, form, page } = await openNew()
    const { tags, voice } = form.read()
    // Tags and voice that can't be read fall back to the values of a new draft.
    expect([creation.state.get().loading, tags, voice]).toEqual([false, NEW_DRAFT.tags, NO_VOICE])
    // One readable field survives, even though its neighbours are damaged.
    if (kept instanceof Object && 'signature' in kept) expect(form.read().signature).toBe('晚安')
    page.close()
  }
})

test('adds at most four pictures, without those whose crop was cancelled, and lets the user reorder them', async () => {
  // Five files meet a limit of four: 5.jpg is cut off first, then the crop of 2.jpg is cancelled.
  // That leaves three, as a cancelled crop isn't made up for by the fifth file.
  const { form } = await openNew(5)
  await form.addFeatured('gallery')
  const names = () => form.featured.get().map(({ field }) => field.state.get().shown)
  expect([names(), said()]).toEqual([['blob:1.jpg', 'blob:3.jpg', 'blob:4.jpg'], '最多只能添加 4 张，已保留前 4 张'])
  // Moves the first picture to index 2, so 1, 3, 4 becomes 3, 4, 1.
  form.moveFeatured(0, 2)
  // One place is free, so only 1.jpg is taken of the five. A picture with the same name as an
  // earlier one is kept as a separate entry.
  await form.addFeatured('gallery')
  expect([names(), said()]).toEqual([
    ['blob:3.jpg', 'blob:4.jpg', 'blob:1.jpg', 'blob:1.jpg'],
    '最多只能添加 4 张，已保留前 1 张',
  ])
  // Uploading keeps the order that the user has chosen.
  expect((await form.settle()).featured.map(({ url }) => url)).toEqual(
    ['3', '4', '1', '1'].map((name) => `https://p/${name}.jpg`),
  )
})

test('chosen pictures are restored when the form opens again, and can be discarded', async () => {
  const left = await openNew()
  await left.form.choosePicture('avatar', 'gallery')
  await left.form.addFeatured('gallery')
  // Nothing was saved by hand, so the pictures can only come back because closing the page keeps
  // them.
  left.page.close()
  const { creation, form } = await openNew()
  // The restored pictures are still files, recognized by their names, and not yet addresses of
  // uploads.
  expect(form.readWork()).toMatchObject({ avatarUrl: { name: '1.jpg' }, featured: [{ url: { name: '1.jpg' } }] })
  creation.restored.undo()
  expect(form.readWork()).toEqual(NEW_DRAFT)
})

test('saving an unchanged agent uploads no pictures, and keeps the fields that the form does not know', async () => {
  const [agent] = await fetchManagedAgents()
  if (!agent) throw new Error('no agents')
  const own = app.service.state.agents.get(agent.agentId)
  // The form has no entry for these two fields, so they must come back unchanged. As a number, the
  // long value would be rounded, because it is beyond the range in which doubles hold each
  // integer.
  Object.assign(own ?? {}, { form: { server_flag: '90071992547409931', poke_text: '别发呆啦' } })
  const { tools, uploadImage } = makeTools()
  // The spaces around the id are dropped: the request below carries it without them.
  const edit = createFriendEdit(openTestPage(), ` ${agent.agentId} `, tools)
  await edit.ready
  expect(await edit.save()).toMatchObject({ agentId: agent.agentId, name: agent.name })
  expect(uploadImage).not.toHaveBeenCalled()
  expect(bodies('/phone/updateQQ')).toMatchObject([
    {
      server_flag: '90071992547409931',
      poke_text: '别发呆啦',
      phone_id: agent.agentId,
      dezIVImages: [{ id: `${agent.agentId}-1`, phone_id: agent.agentId, order: 1 }],
    },
  ])
  // A blank id doesn't make ready reject. The failure shows in the state instead.
  const lost = createFriendEdit(openTestPage(), ' ', tools)
  await lost.ready
  expect(lost.state.get()).toMatchObject({ phase: 'failed', errorText: '缺少 model_id' })
})

test('saving an agent keeps what another page has saved meanwhile', async () => {
  const [agent] = await fetchManagedAgents()
  // Both pages load the agent before either saves, so the second one holds an outdated setting and
  // outdated tags.
  const [first, second] = [0, 1].map(() => createFriendEdit(openTestPage(), agent?.agentId ?? ''))
  await Promise.all([first?.ready, second?.ready])
  first?.form.patch({ setting: '守夜人', tags: ['夜'] })
  second?.form.patch({ introduction: '陪你到天亮' })
  expect(await first?.save()).toBeDefined()
  // nothing is saved while the agent can't be loaded
  app.service.faults.add({ path: '/phone/getEditInfo', times: 1, refuse: { code: 500 } })
  // Saving loads the agent first. That fails once, so nothing is sent, and the one request counted
  // is the first page's.
  expect([await second?.save(), bodies('/phone/updateQQ').length]).toEqual([undefined, 1])
  expect(await second?.save()).toBeDefined()
  expect(second?.form.read()).toMatchObject({ setting: '守夜人', tags: ['夜'], introduction: '陪你到天亮' })
  // The request joins the first page's setting with the second's introduction, so a page overrides
  // only what was changed on it.
  expect(bodies('/phone/updateQQ').at(-1)).toMatchObject({ model_prompt: '守夜人', model_introduce: '陪你到天亮' })
})

test('reads agents and stored drafts with nested, missing and invalid fields', () => {
  // The record may lie several levels deep. An empty answer, a wrong type and a wrong structure
  // each have a message of their own.
  expect(unwrapAgentRecord({ data: { result: { model_id: '7' } } })).toEqual({ model_id: '7' })
  expect(() => unwrapAgentRecord(undefined)).toThrow('接口返回为空')
  expect(() => unwrapAgentRecord([])).toThrow('接口返回类型不正确')
  expect(() => unwrapAgentRecord({ data: 'success' })).toThrow('接口返回结构不正确')
  // The text null counts as missing. A voice with weight 0 or without an id is dropped, speed 3 is
  // limited to 2 and pitch -30 to -12. The repeated tag 夜 stays, so duplicates aren't removed
  // here.
  const read = readFriendAgent({
    model_name: 'null',
    tags: '治愈，校园、 夜,,雨 夜',
    status: ' Public ',
    voiceWeights: [{ voice_id: 'a', weight: 0 }, { voiceId: 'b', weight: '60' }, { weight: 5 }],
    voice_speed: 3,
    voicePitch: -30,
    featuredImageUrls: ['x.jpg', { id: 9, url: ' y.jpg ' }, '', { url: 'null' }],
  })
  expect(read).toMatchObject({
    name: '',
    tags: ['治愈', '校园', '夜', '雨', '夜'],
    isPublic: true,
    voice: { weights: [{ voiceId: 'b', weight: 60 }], speed: 2, pitch: -12 },
    featured: [
      { id: '', url: 'x.jpg' },
      { id: '9', url: 'y.jpg' },
    ],
  })
  const draft = { ...read, name: ' 夏 ', avatarUrl: '' }
  // Storing and reading a draft keeps the spaces in the name, but the pictures lose their ids.
  expect(readStoredDraft(writeStoredDraft(draft))).toEqual({
    ...draft,
    featured: draft.featured.map(({ url }) => ({ id: '', url })),
  })
  expect(['', '[]', '{'].map(readStoredDraft)).toEqual([undefined, undefined, undefined])
  // The text true isn't taken for the value true. A missing isPublic means public, and missing
  // tags give an empty list.
  expect(readStoredDraft('{"screenshotProtected":"true"}')).toMatchObject({
    isPublic: true,
    screenshotProtected: false,
    tags: [],
  })
})
