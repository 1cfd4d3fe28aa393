/*
 * Tests the persona list together with its drafts against a test service that starts with three
 * personas, the first of them active. A further `createPersonaList` stands for a restart or
 * another tab, and direct writes to the service's state stand for another device. Faults refuse a
 * request or lose its answer. What the user is told is read from the snack slot.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { runTestService } from '@/core/testKit'
import { devicePrefs } from '@/platform/prefs'
import { snackSlot } from '@/ui/feedback/slots'
import { confirmInDialog } from '@/ui/sheets'
import { draftOf, type Persona, personaInitial, personaSummary, readPersona, readPersonaList } from './persona'
import { NEW, settleDraft } from './personaDrafts'
import { createPersonaList } from './personaList'

// Only the confirmation is replaced; the other exports of the module stay real.
vi.mock('@/ui/sheets', async (load) => ({ ...(await load<object>()), confirmInDialog: vi.fn() }))

const app = runTestService()
beforeEach(() => snackSlot.clear())

const said = () => snackSlot.get()?.text
const requests = () => app.service.seen.map(({ method, path }) => `${method} ${path}`)
/**
 * The spaces around the name show where text is trimmed. `as const` keeps 'other' a literal type,
 * which `PersonaDraft` needs.
 */
const draft = {
  ...draftOf(),
  title: '新的我',
  personaName: ' 小满 ',
  personaSex: 'other',
  personaPrompt: '园丁',
} as const

/**
 * `titles` marks the active persona with `*`. `at` reads the state when it is called, so a test
 * that needs the older version of a persona has to store the result first.
 */
async function openList() {
  const list = createPersonaList()
  await list.refresh()
  const titles = () => list.state.get().personas?.map(({ title, isActive }) => title + (isActive ? '*' : ''))
  const at = (place: number) => list.state.get().personas?.[place] as Persona
  return { list, titles, at }
}

test('reads personas with the field names and values of all versions of the service', () => {
  // The text 'true' isn't accepted: apart from the boolean, only a value that reads as '1' means
  // active.
  const active = [{ is_active: 'true' }, { isActive: 1 }, { is_active: '1' }, { is_active: 2 }]
  expect(active.map((object) => readPersona(object).isActive)).toEqual([false, true, true, false])
  // The default replaces a missing title, but an empty one stays empty.
  expect([readPersona({}).title, readPersona({ title: '' }).title]).toEqual(['未命名人设', ''])
  // ' M ' is trimmed and put in lower case before the lookup. '2' is no known spelling, so nothing
  // is left for the summary and its default appears.
  const summaries = [' M ', 'FEMALE', '0', '其他', '2'].map((sex) => personaSummary(readPersona({ persona_sex: sex })))
  expect(summaries).toEqual(['男', '女', '女', '其他', '未填写设定'])
  // The emoji consists of several code points, which must stay together as one initial.
  expect([personaInitial(readPersona({})), personaInitial(readPersona({ persona_name: ' 👩‍🌾满' }))]).toEqual([
    '我',
    '👩‍🌾',
  ])
  expect(readPersonaList('x')).toEqual([])
})

// Each row has a name, the id of the draft, the text that was sent and the text it has now, and
// the expected id and text. Without `sentWith` no request was made, and `says` is '园丁' by default.
test.each<[string, string, { sentWith?: string; says?: string }, string[] | undefined]>([
  ['keeps a draft that differs from its stored persona', 'old', { says: '园丁，也养蜂' }, ['old', '园丁，也养蜂']],
  ['drops a draft that equals its stored persona', 'old', {}, undefined],
  ['keeps the draft of a persona that was deleted elsewhere', 'gone', {}, ['gone', '园丁']],
  ['keeps a new draft that was never sent', NEW, {}, [NEW, '园丁']],
  ['drops a new draft whose persona was created', NEW, { sentWith: '园丁' }, undefined],
  [
    'keeps changes made after sending a new draft as a draft of the created persona',
    NEW,
    { sentWith: '园丁', says: '园丁，也养蜂' },
    ['made', '园丁，也养蜂'],
  ],
  ['keeps a new draft that was sent but not created', NEW, { sentWith: '渔夫' }, [NEW, '园丁']],
])('%s', (_, id, { sentWith, says = '园丁' }, expected) => {
  const one = (ownId: string): Persona => ({ ...draft, id: ownId, isActive: false })
  // The key is the sent draft as JSON. `findMade` reads it back to compare the content, so it must
  // hold the sent text and not the current one.
  const key = JSON.stringify({ ...draft, personaPrompt: sentWith })
  // 'old' has the same content as 'made', but as a known id it can't be taken for the new persona.
  // With '渔夫' neither one matches, and the draft stays new.
  const sent = sentWith ? { key, id: '1', at: 0, knownIds: ['old'] } : undefined
  const settled = settleDraft(id, { ...draft, personaPrompt: says, sent }, [one('old'), one('made')])
  expect(settled && [settled.id, settled.draft.personaPrompt]).toEqual(expected)
})

test('personas can be created, edited and deleted', async () => {
  const { list, titles, at } = await openList()
  await list.save(draft)
  expect([titles(), said()]).toEqual([['现实中的我*', '校园设定', '江湖客', '新的我'], '人设已新增'])
  expect(at(3).personaName).toBe('小满')
  // The second argument makes this a change of that persona instead of a new one.
  await list.save({ ...draft, title: '改过的我' }, at(3))
  expect([titles()?.[3], said()]).toEqual(['改过的我', '人设已保存'])
  // The deleted persona was the active one, so the mark moves to the next.
  await list.remove(at(0))
  expect([titles(), said()]).toEqual([['校园设定*', '江湖客', '改过的我'], '人设已删除'])
})

test('saving a persona keeps what another tab has changed in it meanwhile', async () => {
  // Both lists load before either saves, so `mine` and `theirs` are the same old version.
  const [here, there] = [await openList(), await openList()]
  const [mine, theirs] = [here.at(0), there.at(0)]
  await there.list.save({ ...draftOf(theirs), personaName: '那边的名字' }, theirs)
  // Compared with `mine`, only the background has changed. The name is therefore left as the other
  // tab saved it.
  await here.list.save({ ...draftOf(mine), personaPrompt: '这边的背景' }, mine)
  expect(here.at(0)).toMatchObject({ personaName: '那边的名字', personaPrompt: '这边的背景' })
})

test('the user decides whether to replace a text that another device has changed meanwhile', async () => {
  const { list, at } = await openList()
  const mine = at(0)
  // The list isn't told of this change, and it affects the same field that is edited below, so the
  // two texts can't be merged.
  Object.assign(app.service.state.people.get('20001')?.personas[0] ?? {}, { persona_prompt: '那边的背景' })
  const save = () => list.save({ ...draftOf(mine), personaPrompt: '这边的背景' }, mine)
  // The user refuses to replace the text at first, and agrees the second time.
  vi.mocked(confirmInDialog).mockResolvedValueOnce(false).mockResolvedValueOnce(true)
  await save()
  expect([at(0).personaPrompt, said()]).toEqual(['那边的背景', '还没有保存'])
  // `mine` is still the version from before both changes.
  await save()
  expect([at(0).personaPrompt, said()]).toEqual(['这边的背景', '人设已保存'])
})

test('unsaved text, also after a restart, keeps what another device has changed in its persona meanwhile', async () => {
  const { list, at } = await openList()
  list.keepDraft(at(0), { ...draftOf(at(0)), title: '改到一半' })
  await list.ready()
  Object.assign(app.service.state.people.get('20001')?.personas[0] ?? {}, { persona_prompt: '那边的背景' })
  const later = await openList()
  await later.list.ready()
  // Only the title differs from the version the draft began with, so the background comes from the
  // service.
  expect(later.list.draftFor(later.at(0))).toMatchObject({ title: '改到一半', personaPrompt: '那边的背景' })
})

test('text for a persona that was deleted elsewhere is saved as a new persona', async () => {
  const { list, titles, at } = await openList()
  const gone = at(1)
  app.service.state.people.get('20001')?.personas.splice(1, 1)
  // Saving text for a deleted persona ends in creating one. Refusing that request shows what
  // happens to the text if this fails too.
  app.service.faults.add({ path: '/user/personas', method: 'POST', times: 1, refuse: { code: 400 } })
  await list.save({ ...draft, title: '写下去的' }, gone)
  expect(said()).toBe('人设保存失败')
  await list.refresh()
  // The text is now the draft of a new persona, found without an id. `ready` gives undefined
  // because no existing persona holds it.
  expect([await list.ready(), list.draftFor().title]).toEqual([undefined, '写下去的'])
  await list.save(list.draftFor())
  expect(titles()).toEqual(['现实中的我*', '江湖客', '写下去的'])
  await list.save({ ...draft, title: '再来' }, gone)
  expect([titles()?.at(-1), said()]).toEqual(['再来', '人设已保存'])
})

test('switching the active persona is shown at once, and undone if it fails', async () => {
  const { list, titles, at } = await openList()
  app.service.faults.add({ path: '/user/personas/*', times: 1, refuse: { code: 500, message: '内部错误' } })
  // Not awaited, so that the next line sees the list while the request is still running.
  const switching = list.activate(at(2))
  expect(titles()).toEqual(['现实中的我', '校园设定', '江湖客*'])
  // other changes are ignored meanwhile
  await Promise.all([list.activate(at(1)), list.remove(at(1)), list.save(draft), switching])
  expect([titles(), said()]).toEqual([['现实中的我*', '校园设定', '江湖客'], '人设切换失败，请稍后重试'])
  // The three other calls were made during the switch and sent nothing that could change data.
  expect(requests().filter((request) => !request.startsWith('GET'))).toEqual(['POST /user/personas/61003/activate'])
  await list.activate(at(2))
  expect([titles(), said()]).toEqual([['现实中的我', '校园设定', '江湖客*'], '已切换到“江湖客”'])
})

test('the draft of a new persona is kept after a failed save, and deleted after a successful one', async () => {
  const { list, titles } = await openList()
  app.service.faults.add({ path: '/user/personas', method: 'POST', times: 1, refuse: { code: 500 } })
  await list.save(draft)
  // The kept draft still has the spaces around the name, which are cut only for the request.
  expect([said(), list.draftFor()]).toEqual(['人设新增失败', draft])
  await list.save(list.draftFor())
  expect([titles()?.length, list.draftFor()]).toEqual([4, draftOf()])
})

test('a new persona is listed even if the answer to saving it is lost', async () => {
  const { list, titles } = await openList()
  // The service creates the persona, but the answer never arrives. The list can still be loaded,
  // and the persona is found there by its content.
  app.service.faults.add({ path: '/user/personas', method: 'POST', times: 1, loseAnswer: true })
  await list.save(draft)
  expect([said(), titles()?.at(-1), list.draftFor()]).toEqual(['人设已新增', '新的我', draftOf()])
})

test('a persona that was created although the save seemed to fail is not created twice', async () => {
  const { list, titles } = await openList()
  const { faults } = app.service
  faults.add({ path: '/user/personas', method: 'POST', times: 1, loseAnswer: true })
  // The search for the new persona fails as well, so it stays unclear whether it was created, and
  // the draft has to be kept.
  faults.add({ path: '/user/personas', method: 'GET', times: 1, loseAnswer: true })
  await list.save(draft)
  expect([said(), list.draftFor()]).toEqual(['没有收到结果，请检查网络', draft])
  await list.refresh()
  expect(titles()).toHaveLength(4)
  // saved again in an editor that was still open
  await list.save(draft)
  // The user reads that it was added, but the number stays at four: the persona from the first
  // attempt was found.
  expect([said(), titles()?.length]).toEqual(['人设已新增', 4])
  // the next new persona is a different one
  expect([await list.ready(), list.draftFor()]).toEqual([undefined, draftOf()])
  // A different title means different content, so this one is really created.
  await list.save({ ...draft, title: '另一个我' })
  expect(titles()?.slice(3)).toEqual(['新的我', '另一个我'])
})

test('users whose new persona was saved after all are told so when the editor opens empty', async () => {
  const { list } = await openList()
  for (const method of ['POST', 'GET'])
    app.service.faults.add({ path: '/user/personas', method, times: 1, loseAnswer: true })
  await list.save(draft)
  // The order matters: the elements are evaluated from left to right, so the draft and the message
  // are read after `ready` has settled them.
  expect([await list.ready(), list.draftFor(), said()]).toEqual([undefined, draftOf(), '上次写的人设已经保存'])
})

test('editing on after a save that seemed to fail changes the created persona, even after a restart', async () => {
  const { list } = await openList()
  const { faults } = app.service
  const lose = (method: string) => faults.add({ path: '/user/personas', method, times: 1, loseAnswer: true })
  const longer = { ...draft, personaPrompt: '园丁，也养蜂' }
  // Leaves a draft whose request was sent with '园丁' and remains unanswered, while its text has
  // already grown longer.
  const loseNew = async (now: typeof list) => {
    lose('POST')
    lose('GET')
    await now.save(draft)
    now.keepDraft(undefined, longer)
  }
  await loseNew(list)
  const later = createPersonaList()
  // The restarted list can't load the personas yet, so the draft still counts as one for a new
  // persona.
  lose('GET')
  await later.ready()
  expect(later.draftFor()).toEqual(longer)
  await later.save(later.draftFor())
  const stored = () => app.service.state.people.get('20001')?.personas.map((one) => one.persona_prompt)
  // Three personas existed before and one was created. A fifth would mean that the longer text had
  // become a persona of its own.
  expect([stored()?.length, stored()?.at(-1), later.draftFor()]).toEqual([4, '园丁，也养蜂', draftOf()])

  // the list is loaded before the editor opens, so the editor changes the existing persona
  await loseNew(later)
  const last = createPersonaList()
  const made = await last.ready()
  // The stored persona has the sent text, its draft has the longer one, and nothing is left under
  // the new persona.
  expect([made?.personaPrompt, last.draftFor(made), last.draftFor()]).toEqual(['园丁', longer, draftOf()])
  // the first save fails, and adding a persona still leads to the draft
  faults.add({ path: '/user/personas/*', times: 1, refuse: { code: 400 } })
  await last.save(longer, made)
  // `isForNew` outlasts the failed save, which is how `ready` still finds the persona.
  expect([(await last.ready())?.id, last.draftFor(made)]).toEqual([made?.id, longer])
  await last.save(longer, made)
  expect(await last.ready()).toBeUndefined()
  // Each call of `loseNew` has created one persona besides the first three.
  expect([stored()?.length, stored()?.at(-1)]).toEqual([5, '园丁，也养蜂'])
})

test('the draft of a created persona is deleted even if the list loads before the drafts', async () => {
  const { list } = await openList()
  const lose = (method: string) =>
    app.service.faults.add({ path: '/user/personas', method, times: 1, loseAnswer: true })
  lose('POST')
  lose('GET')
  await list.save(draft)
  // Taken before the spy is set, because the mock would otherwise call itself.
  const read = devicePrefs.readText
  const slowly = vi.spyOn(devicePrefs, 'readText').mockImplementation(async (key) => {
    // The delay lets the list arrive before the drafts are read, so settling can't rely on the
    // opposite order.
    await new Promise((done) => setTimeout(done, 300))
    return read(key)
  })
  const later = createPersonaList()
  await later.refresh()
  expect(later.state.get().personas).toHaveLength(4)
  const edited = await later.ready()
  slowly.mockRestore()
  expect([edited, later.draftFor()]).toEqual([undefined, draftOf()])
})

test('unsaved drafts survive a restart, and are not shown to another user', async () => {
  const { list, at } = await openList()
  await list.ready()
  list.keepDraft(undefined, draft)
  list.keepDraft(at(1), { ...draft, title: '改到一半' })
  list.keepDraft(at(2), draft)
  // This replaces the draft with the unchanged content of the persona, so its own title must
  // appear below and not '新的我'.
  list.keepDraft(at(2), draftOf(at(2)))
  const later = createPersonaList()
  await later.ready()
  expect(later.draftFor()).toEqual(draft)
  expect([later.draftFor(at(1)).title, later.draftFor(at(2)).title]).toEqual(['改到一半', '江湖客'])
  // The drafts belong to the user who typed them, so the next one starts with an empty editor.
  await app.signIn('13800000002')
  const others = createPersonaList()
  await others.ready()
  expect(others.draftFor()).toEqual(draftOf())
})

test('a failed refresh keeps the list, and a failed first load can be tried again', async () => {
  app.service.faults.add({ path: '/user/personas', times: 1, refuse: { code: 500 } })
  const { list, titles } = await openList()
  // A failed first load is shown by `failed` alone, without a message.
  expect([list.state.get().failed, titles(), said()]).toEqual([true, undefined, undefined])
  await list.refresh()
  // This time a list is already there: it stays visible, and a message reports the failure.
  app.service.faults.add({ path: '/user/personas', times: 1, refuse: { code: 500 } })
  await list.refresh()
  expect([titles()?.length, said()]).toEqual([3, '人设加载失败'])
})
