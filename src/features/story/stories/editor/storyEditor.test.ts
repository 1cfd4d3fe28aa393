/*
 * Tests the editor's logic without its views: first the checks and the functions that change a
 * draft, then whole editors that talk to the test service in `app`. Each editor gets a simple page
 * from `openPage`. Leaving that page and opening another editor plays an app restart, with the
 * unsaved work kept in `devicePrefs` in between.
 */
import { afterEach, expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { devicePrefs } from '@/platform/prefs'
import { openKeptForm } from '@/shared/keptForm'
import { NARRATOR_ID } from '@/shared/stories'
import { snackSlot, toastSlot } from '@/ui/feedback/slots'
import { newStoryCharacter } from '../characterSheet/storyCharacter'
import { validateStoryDraft } from './checkStory'
import { moveEntry } from './entries'
import { keptRoleOf } from './keptRoles'
import {
  agentMember,
  type CastMember,
  customMember,
  NEW_STORY,
  newChapter,
  newOpeningLine,
  putStoryCharacter,
  removeStoryCharacter,
  type StoryDraft,
  undoUnsaved,
} from './storyDraft'
import { createStoryEditor, type StoryEditor } from './storyEditor'

const app = runTestService()
// New stories share one name for their kept work, so work left by one test would be restored in
// the next.
afterEach(async () => {
  for (const key of await devicePrefs.keys()) await devicePrefs.remove(key)
  toastSlot.clear()
  snackSlot.clear()
})

const somebody = (name: string): CastMember =>
  customMember({
    ...newStoryCharacter(),
    name,
    avatarUrl: 'https://a/a.jpg',
    persona: '嘴硬心软，从不说实话，爱喝汽水。',
  })
const WEN = somebody('阿温')
const chapter = (title: string, goal: string) => ({ ...newChapter(), title, goal })
/**
 * Has all that publishing needs except the pictures. It is an open story, so it can do without
 * chapters.
 */
const STORY: StoryDraft = {
  ...NEW_STORY,
  title: '雨夜电台',
  introduction: '午夜的电台只剩一位听众，而那个人正是你。',
  sceneSetting: '电台在二十年前就已经停播，主持人并不知道。',
  cast: [WEN],
  openingLines: [{ ...newOpeningLine(WEN.id), content: '喂，有人在听吗？' }],
}
const PICTURES = { hasCover: true, hasBackground: true }
/**
 * The name is also the id, so the tests can use it as the speaker of an opening line.
 */
const agent = (name: string, publishable: boolean) =>
  agentMember({ agentId: name, name, avatarUrl: '', introduction: '', owned: true, publishable })

// Each row has a name, the fields laid over `STORY`, and the expected fault text for saving and
// for publishing. Undefined means that there is no fault.
test.each<[string, Partial<StoryDraft>, string | undefined, string | undefined]>([
  ['a complete story can be saved and published', {}, undefined, undefined],
  ['an empty story can be saved, but not published', NEW_STORY, undefined, '发布前请填写故事标题'],
  ['a title can have 100 combined emoji', { title: '👨‍👩‍👧'.repeat(100) }, undefined, undefined],
  [
    "a title can't have 101 combined emoji",
    { title: '👨‍👩‍👧'.repeat(101) },
    '故事标题不能超过 100 字',
    '故事标题不能超过 100 字',
  ],
  [
    "a chapter with a goal needs a title, and empty chapters before it aren't counted",
    { storyType: 'PLOTTED', chapters: [chapter('一', ''), chapter(' ', ''), chapter('', '有事发生')] },
    '第 2 章请填写章节名',
    '第 2 章请填写章节名',
  ],
  ['a chapter needs no title in a story without a plot', { chapters: [chapter('', '有事发生')] }, undefined, undefined],
  [
    'a plot with two chapters can be saved, but not published',
    { storyType: 'PLOTTED', chapters: [chapter('一', '甲'), chapter('二', '乙')] },
    undefined,
    '主线至少写 3 章，或者全部留空，让导演开局时按故事设定拟一份',
  ],
  [
    'a chapter without a goal can be saved, but not published',
    { storyType: 'PLOTTED', chapters: [chapter('一', '甲'), chapter('二', ''), chapter('三', '丙')] },
    undefined,
    '第 2 章还没写「这一章要发生的事」',
  ],
  ['a plot without chapters can be saved and published', { storyType: 'PLOTTED' }, undefined, undefined],
  [
    'a character without an avatar can be saved, but not published',
    { cast: [{ ...WEN, avatarUrl: '' }] },
    undefined,
    '发布前请给「阿温」上传头像',
  ],
  [
    'an empty opening line can be saved, but not published',
    { openingLines: [newOpeningLine(NARRATOR_ID)] },
    undefined,
    '开场对白不能为空',
  ],
  [
    'agents that have not been reviewed can be saved, but not published',
    { cast: [agent('甲', false), WEN, agent('乙', true), agent('丙', false)] },
    undefined,
    '甲、丙 尚未审核公开，暂时不能随故事发布',
  ],
])('%s', (_, fields, asDraft, published) => {
  const draft = { ...STORY, ...fields }
  expect(validateStoryDraft(draft, PICTURES, false)?.text).toBe(asDraft)
  expect(validateStoryDraft(draft, PICTURES, true)?.text).toBe(published)
})

test('a story has up to eight characters, and removing one also removes their opening lines', () => {
  // 阿温 already has one of the eight places, so the eighth agent finds none and the draft stays as
  // it was.
  const full = [1, 2, 3, 4, 5, 6, 7, 8].reduce((draft, n) => putStoryCharacter(draft, agent(`${n}`, true)), STORY)
  expect(full.cast.map(({ name }) => name)).toEqual(['阿温', '1', '2', '3', '4', '5', '6', '7'])
  // 阿温 speaks the only line in `STORY`, so just the added line of agent 1 is left.
  const left = removeStoryCharacter({ ...full, openingLines: [...full.openingLines, newOpeningLine('1')] }, WEN.id)
  expect([left.cast.length, left.openingLines.map(({ speakerId }) => speakerId)]).toEqual([7, ['1']])
  const order = (step: -1 | 1, key: string) =>
    moveEntry(
      key,
      step,
    )([{ key: 'a' }, { key: 'b' }, { key: 'c' }])
      .map((entry) => entry.key)
      .join('')
  // The first two moves swap neighbours. The last two would leave the list, so the order stays.
  expect([order(-1, 'c'), order(1, 'a'), order(-1, 'a'), order(1, 'c')]).toEqual(['acb', 'bac', 'abc', 'abc'])
})

test('discarding restored changes keeps the characters whose opening lines were edited since', () => {
  const line = newOpeningLine('甲')
  const unsaved = { ...STORY, title: '新', cast: [agent('甲', true), agent('乙', true)], openingLines: [line] }
  // Nothing has changed since the restoring, so the stored story comes back completely.
  expect(undoUnsaved(unsaved, STORY, unsaved)).toEqual(STORY)
  // The line was edited after the restoring, so it stays and brings its speaker 甲 back. 乙 speaks
  // in no line and is dropped.
  const openingLines = [{ ...line, content: '等等' }]
  expect(undoUnsaved(unsaved, STORY, { ...unsaved, openingLines })).toEqual({
    ...STORY,
    cast: [WEN, agent('甲', true)],
    openingLines,
  })
})

function openPage() {
  const listeners: (() => void)[] = []
  return {
    alive: true,
    onClose: (listener: () => void) => {
      listeners.push(listener)
      return () => {}
    },
    // Listeners run after `alive` has become false, so they see a closed page.
    leave() {
      this.alive = false
      for (const listener of listeners) listener()
    },
  }
}

/**
 * The default `wantsUnsaved` makes the test fail, so tests that don't pass their own also check
 * that the user isn't asked.
 */
const open = async (
  storyId?: string,
  page = openPage(),
  wantsUnsaved = async (): Promise<boolean> => expect.fail('asked'),
) => {
  const file = new File(['pixels'], 'a.jpg', { type: 'image/jpeg' })
  const tools = {
    pickImage: async () => file,
    cropImage: async () => file,
    openAddress: () => 'blob:new',
    closeAddress: () => {},
  }
  const editor = createStoryEditor(page, { storyId, wantsUnsaved, tools })
  // `ready` covers both loading and restoring, so the caller gets an editor with its final first
  // draft.
  await editor.ready
  return editor
}
/**
 * The service has other stories too, such as 50001, so only those with this title are counted.
 */
const ownStories = () => [...app.service.state.stories.values()].filter(({ title }) => title.startsWith('雨夜电台'))
const said = () => toastSlot.get()?.text

test('a new story is saved with its pictures, can be loaded and edited again, and is published', async () => {
  const editor = await open()
  editor.change(() => STORY)
  expect([await editor.save(true), said()]).toEqual([undefined, '发布前请上传故事封面'])
  await editor.choosePicture(editor.cover)
  await editor.choosePicture(editor.background)

  // The upload is refused once. `save` then stops before the story is sent, so no story exists and
  // the chosen picture is still shown.
  app.service.faults.add({ path: '/upload/uploadImage', times: 1, refuse: { code: 500, message: '' } })
  await editor.save(false)
  expect([ownStories().length, editor.cover.state.get().shown]).toEqual([0, 'blob:new'])

  // The first call sets `saving` before it waits for anything, so the second one returns undefined
  // at once and only one story is created.
  const [saved, second] = await Promise.all([editor.save(false), editor.save(false)])
  expect([saved?.status, second, said(), editor.state.get().saving]).toEqual(['DRAFT', undefined, '草稿已保存', false])
  expect(saved?.coverUrl).toContain('/media/uploads/')

  const again = await open(saved?.id)
  // The keys of the lines may differ after loading, so any string is accepted.
  const openingLines = STORY.openingLines.map((line) => ({ ...line, key: expect.any(String) }))
  expect(again.draft.get()).toEqual({ ...STORY, openingLines })
  again.change((draft) => ({ ...draft, title: '雨夜电台 2' }))
  // the story already had an id, so the editor stays open
  expect([await again.save(false), again.state.get().saving, said()]).toEqual([undefined, false, '草稿已保存'])
  expect([(await again.save(true))?.status, said()]).toEqual(['PENDING_REVIEW', '故事已提交审核'])
  // a draft isn't reviewed
  await again.save(false)
  // The status was PENDING_REVIEW before this save, so the message also says that the story must
  // be submitted again.
  expect([again.state.get().status, said()]).toEqual(['DRAFT', '草稿已保存，重新提交后才会发布'])
  expect(ownStories().map(({ title }) => title)).toEqual(['雨夜电台 2'])
})

test.each([false, true])(
  "saving again after a lost answer doesn't create a second story; app restarted: %s",
  async (closes) => {
    const page = openPage()
    let editor = await open(undefined, page)
    editor.change(() => STORY)
    // The service stores the story, but the editor doesn't learn its id or version.
    app.service.faults.add({ path: '/story/author/save', times: 1, loseAnswer: true })
    expect([await editor.save(false), editor.state.get().saving]).toEqual([undefined, false])
    if (closes) {
      page.leave()
      // The work is written asynchronously after the page closes. The next editor may only open
      // once it is there, or it would find nothing to restore.
      await expect.poll(async () => (await devicePrefs.keys()).length).toBe(1)
      editor = await open()
    }
    editor.change((draft) => ({ ...draft, title: '雨夜电台：终章' }))
    expect((await editor.save(false))?.draft.title).toBe('雨夜电台：终章')
    // The lost save is repeated first and yields the id and version 1. The new title then becomes
    // version 2 of the same story.
    expect(ownStories().map(({ title, version }) => [title, version])).toEqual([['雨夜电台：终章', 2]])
  },
)

test('the text of a story that was deleted elsewhere is saved as a new story', async () => {
  const first = await open()
  first.change(() => STORY)
  const saved = await first.save(false)
  const editor = await open(saved?.id)
  // The editor still has the old id, so its save is refused as gone. `send` then repeats it
  // without id and version, which creates a new story.
  app.service.state.stories.delete(saved?.id ?? '')
  editor.change((draft) => ({ ...draft, title: '雨夜电台：终章' }))
  expect((await editor.save(false))?.draft.title).toBe('雨夜电台：终章')
  expect(ownStories().map(({ title }) => title)).toEqual(['雨夜电台：终章'])
})

test('a story that was created without an answer, and changed elsewhere since, is left alone by the next new one', async () => {
  const page = openPage()
  const first = await open(undefined, page)
  first.change(() => STORY)
  app.service.faults.add({ path: '/story/author/save', times: 1, loseAnswer: true })
  await first.save(false)
  // The kept work now contains the unanswered request with the old title and a draft with the new
  // one.
  first.change((draft) => ({ ...draft, title: '雨夜电台 2' }))
  page.leave()
  await expect.poll(async () => (await devicePrefs.keys()).length).toBe(1)
  // This editor loads the story that the lost save created and raises it to version 2.
  const there = await open(ownStories()[0]?.id)
  there.change((draft) => ({ ...draft, introduction: '那边改的' }))
  await there.save(false)
  // The lost save made version 1, but the service now has version 2. The story is therefore not
  // taken over, and the text goes into a new one.
  expect((await (await open()).save(false))?.draft.title).toBe('雨夜电台 2')
  expect(ownStories().map(({ title, version }) => [title, version])).toEqual([
    ['雨夜电台', 2],
    ['雨夜电台 2', 1],
  ])
})

test('unsaved changes are restored, and the user is asked first if the story was saved elsewhere since', async () => {
  /** Opens the story, does something, and closes the app. */
  const visit = async (use: (editor: StoryEditor) => unknown, wantsUnsaved?: () => Promise<boolean>) => {
    const page = openPage()
    await use(await open('50001', page, wantsUnsaved))
    page.leave()
    // Gives the closed page time to write its unsaved work before the next visit.
    await new Promise((done) => setTimeout(done, 50))
  }
  const leaveUnsaved = (title: string) => visit((editor) => editor.change((draft) => ({ ...draft, title })))
  const titles: string[] = []
  const introduction = (await open('50001')).draft.get().introduction
  const readTitle = (editor: StoryEditor) => void titles.push(editor.draft.get().title)

  await leaveUnsaved('甲')
  await visit((editor) => {
    readTitle(editor)
    // changes after the restoring are kept
    editor.change((draft) => ({ ...draft, introduction: '刚写的' }))
    // The title goes back to the stored one, while the introduction was typed after the restoring
    // and stays.
    editor.restored.undo()
    expect(editor.draft.get().introduction).toBe('刚写的')
    // Puts the stored introduction back, so that this visit leaves no unsaved work for the next.
    editor.change((draft) => ({ ...draft, introduction }))
    readTitle(editor)
  })
  for (const wants of [true, false]) {
    await leaveUnsaved('乙')
    const story = app.service.state.stories.get('50001')
    // A higher version looks like a save on another device, so the next visit must ask.
    if (story) story.version = (story.version ?? 1) + 1
    await visit(readTitle, async () => wants)
  }
  // The refused work was forgotten, so this visit shows the stored title and asks nothing.
  await visit(readTitle)
  expect(titles).toEqual(['甲', '灯塔不发光的那一夜', '乙', '灯塔不发光的那一夜', '灯塔不发光的那一夜'])
})

test('unsaved changes of a story that was saved in another tab leave what that tab has changed', async () => {
  const second = openPage()
  // Both editors load the same version before either of them saves.
  const [here, there] = [await open('50001', second), await open('50001')]
  const read = ({ draft }: StoryEditor) => [draft.get().introduction, draft.get().sceneSetting]
  there.change((draft) => ({ ...draft, introduction: '那边改的' }))
  await there.save(false)
  // This editor still has the version from before the other save, so the service refuses its own
  // save as outdated.
  here.change((draft) => ({ ...draft, sceneSetting: '这边改的' }))
  expect(await here.save(false)).toBeUndefined()
  second.leave()
  await new Promise((done) => setTimeout(done, 50))
  // The introduction wasn't changed here, so restoring takes it from the newer version and adds
  // only the scene setting.
  const again = await open('50001', openPage(), async () => true)
  expect(read(again)).toEqual(['那边改的', '这边改的'])
  await again.save(false)
  expect(read(await open('50001'))).toEqual(['那边改的', '这边改的'])
})

test('unsaved pictures are restored until the user discards them, and text that was typed since is kept', async () => {
  const first = openPage()
  const left = await open(undefined, first)
  await left.choosePicture(left.cover)
  first.leave()
  const second = openPage()
  const editor = await open(undefined, second)
  // Pictures are uploaded when the story is saved, so the unsaved cover is still a file.
  expect(editor.cover.read()).toBeInstanceOf(File)
  editor.change((draft) => ({ ...draft, title: '刚写的' }))
  editor.restored.undo()
  expect([editor.cover.read(), editor.draft.get().title]).toEqual(['', '刚写的'])
  second.leave()
  // The title was unsaved when the page closed, so work was kept again, but without the discarded
  // cover.
  expect((await open()).cover.read()).toBe('')
})

test('the unsaved role of a character belongs to one story, even if it was typed before the story was saved', async () => {
  // Without a story id, the role is kept under the key for new stories.
  const openRole = (storyId?: string) => openKeptForm(keptRoleOf(storyId, '10001'), { role: '' })
  const editor = await open()
  const left = await openRole()
  left.state.patch({ role: '他是凶手' })
  left.close()
  editor.change(() => STORY)
  // The first save gives the story an id, and `takeRolesAlong` moves the role to it.
  const story = await editor.save(false)
  // The key for new stories is empty again, story 50001 never had this role, and the saved story
  // has it.
  const roles = [await openRole(), await openRole('50001'), await openRole(story?.id)]
  expect(roles.map(({ state }) => state.get().role)).toEqual(['', '', '他是凶手'])
})
