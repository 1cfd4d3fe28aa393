import { afterEach, expect, test } from 'vitest'
import { session } from '@/core/session'
import { runTestService } from '@/core/testKit'
import type { StoryCustomCharacter } from '@/features/story/stories'
import { devicePrefs } from '@/platform/prefs'
import { NARRATOR_ID } from '@/shared/stories'
import { snackSlot } from '@/ui/feedback/slots'
import { fetchLiveCard, fetchPlayCard, saveLiveCard, savePlayCard } from './api'
import { createCardEditor } from './editor/cardEditor'
import { allowLuckyBags, checkLiveCard, liveCardToJson, NEW_LIVE_CARD, readLiveCard } from './live/liveCard'
import { createAiDraft } from './play/aiDraft'
import { putCharacter } from './play/CharactersSection'
import { checkPlayCard } from './play/checkPlayCard'
import {
  applyCardContent,
  newPlayCard,
  type PlayCard,
  playCardToJson,
  readPlayCard,
  removeCharacter,
} from './play/playCard'

const app = runTestService()
afterEach(async () => {
  for (const key of await devicePrefs.keys()) await devicePrefs.remove(key)
})

const page = { alive: true, onClose: () => () => {} }

const somebody = (name: string, id = `storychar-${name}`): StoryCustomCharacter => ({
  id,
  name,
  avatarUrl: '',
  sex: '',
  persona: '嘴硬心软，从不说实话，爱喝汽水。',
  introduction: '',
  role: '室友',
  secret: '',
})
const FACE = { name: '合租屋', avatarUrl: 'https://a/a.jpg', introduction: '三个人', categoryId: '3' }
const GROUP: PlayCard = {
  ...newPlayCard('GROUP'),
  ...FACE,
  scene: '一间屋子',
  cast: [somebody('阿橙'), somebody('林也')],
  openings: [{ speakerId: 'storychar-林也', text: '不是我。' }],
}
const GAME: PlayCard = {
  ...newPlayCard('GAME'),
  ...FACE,
  scene: '一个世界',
  openings: [{ speakerId: NARRATOR_ID, text: '天亮了' }],
  endings: [{ title: '转正', condition: '绩效 80', kind: 'GOOD' }],
}

const openEditor = async (first: PlayCard, agentId = '') => {
  const editor = createCardEditor(page, {
    agentId,
    first,
    fetch: fetchPlayCard,
    read: (data) => readPlayCard(data, first.kind),
    check: checkPlayCard,
    toJson: playCardToJson,
    send: savePlayCard,
    loadFailure: '卡片加载失败',
    cropTitles: { avatar: '', background: '' },
    keptName: 'card',
  })
  await editor.ready
  return editor
}
const bodies = (path: string) =>
  app.service.seen.filter((request) => request.path === path).map(({ body }) => body as Record<string, unknown>)

const stat = (fields: Partial<PlayCard['stats'][number]>) => ({
  stats: [{ ...GAME.stats[0], ...fields }, GAME.stats[1]] as PlayCard['stats'],
})

test.each<[string | undefined, PlayCard]>([
  [undefined, GROUP],
  [undefined, GAME],
  ['请上传卡片头像', { ...GROUP, avatarUrl: '', name: '' }],
  ['名字不能超过 20 字', { ...GROUP, name: '😀'.repeat(21) }],
  ['请选择分类', { ...GROUP, categoryId: undefined }],
  ['请填写游戏设定', { ...GAME, scene: ' ' }],
  ['多人卡至少要有 2 位角色', { ...GROUP, cast: GROUP.cast.slice(1) }],
  [
    '「阿橙」的人物设定至少写 10 个字',
    { ...GROUP, cast: [{ ...somebody('阿橙'), persona: '九个字九个字九个字' }, somebody('b')] },
  ],
  ['角色名「 阿橙」重复了', { ...GROUP, cast: [somebody('阿橙'), somebody(' 阿橙', '2')] }],
  ['至少写一条开场', { ...GROUP, openings: [{ speakerId: NARRATOR_ID, text: ' ' }] }],
  ['「健康」的初始值和范围要填整数', { ...GAME, ...stat({ min: '' }) }],
  ['「健康」的初始值要在 0～100 之间', { ...GAME, ...stat({ initial: '120' }) }],
  ['「健康」的下限要小于上限', { ...GAME, ...stat({ max: '0' }) }],
  ['数值名「金钱」重复了', { ...GAME, ...stat({ name: ' 金钱' }) }],
  ['回合数要在 5～100 之间', { ...GAME, maxRounds: '4' }],
  ['回合数要填整数', { ...GAME, maxRounds: '12.5' }],
  [undefined, { ...GAME, maxRounds: '4', limitRounds: false }],
  ['结局「转正」需要写触发条件', { ...GAME, endings: [{ title: '转正', condition: '', kind: 'GOOD' }] }],
])('checking a card before it is saved reports: %s', (fault, card) => {
  expect(checkPlayCard(card)?.text).toBe(fault)
})

test('a card is created once despite a lost answer, can be changed, and loads as it was saved', async () => {
  const editor = await openEditor(GAME)
  app.service.faults.add({ path: '/agent-card/save', times: 1, loseAnswer: true })
  expect([await editor.save(), editor.state.get().saving]).toEqual([undefined, false])
  // changing the card and saving it again doesn't create a second one
  editor.change((card) => ({ ...card, motto: '来玩' }))
  const [saved, second] = await Promise.all([editor.save(), editor.save()])
  expect([saved?.pendingReview, second, editor.state.get().saving]).toEqual([true, undefined, true])
  const made = [...app.service.state.agents.values()].filter(({ name }) => name === '合租屋')
  expect(made).toHaveLength(1)
  // for example because the card couldn't be started, the editor stays open
  editor.endSaving()
  editor.change((card) => ({ ...card, isPublic: false, limitRounds: false }))
  await editor.save()
  expect(bodies('/agent-card/save').at(-1)).toMatchObject({ model_id: saved?.agentId, status: 0 })
  expect(made[0]).toMatchObject({ status: 'PRIVATE', kind: 'GAME' })

  const again = await openEditor(newPlayCard('GAME'), saved?.agentId)
  expect(again.card.get()).toEqual({ ...GAME, motto: '来玩', isPublic: false, limitRounds: false })
})

test('saving a card keeps the changes that another device has saved meanwhile', async () => {
  const saved = await (await openEditor(GROUP)).save()
  const [here, there] = [await openEditor(GROUP, saved?.agentId), await openEditor(GROUP, saved?.agentId)]
  there.change((card) => ({ ...card, scene: '那边的客厅', cast: [...card.cast, somebody('那边')] }))
  await there.save()
  here.change((card) => ({ ...card, motto: '这边', cast: [...card.cast, somebody('这边')] }))
  await here.save()
  const { card } = await openEditor(GROUP, saved?.agentId)
  expect(card.get()).toMatchObject({ scene: '那边的客厅', motto: '这边' })
  expect(card.get().cast.slice(GROUP.cast.length)).toMatchObject([{ name: '这边' }, { name: '那边' }])
})

test('if two devices change the same value of a game, the author has to choose one of them', async () => {
  const saved = await (await openEditor(GAME)).save()
  const [here, there] = [await openEditor(GAME, saved?.agentId), await openEditor(GAME, saved?.agentId)]
  there.change((card) => ({ ...card, ...stat({ max: '200' }) }))
  await there.save()
  here.change((card) => ({ ...card, ...stat({ max: '300' }) }))
  expect([await here.save(), snackSlot.get()?.text]).toEqual([undefined, '数值名「健康」重复了'])
  here.change((card) => ({ ...card, stats: card.stats.filter(({ max }) => max !== '200') }))
  expect((await here.save())?.agentId).toBe(saved?.agentId)
})

test('after a lost answer, saving the edited card updates it instead of creating another', async () => {
  const first = await openEditor(GAME)
  app.service.faults.add({ path: '/agent-card/save', times: 1, loseAnswer: true })
  await first.save()
  first.change((card) => ({ ...card, motto: '写了下去' }))
  const isKept = async () => (await devicePrefs.readText((await devicePrefs.keys('kept_work'))[0] ?? '')) ?? ''
  await expect.poll(isKept, { timeout: 3000 }).toContain('写了下去')
  const later = await openEditor(GAME)
  const saved = await later.save()
  const made = [...app.service.state.agents.values()].filter(({ name }) => name === '合租屋')
  expect(made.map(({ id }) => id)).toEqual([saved?.agentId])
  expect(bodies('/agent-card/save').at(-1)).toMatchObject({ model_id: saved?.agentId, motto: '写了下去' })
})

test('the form for new cards does not overwrite a card that was edited in its own editor after a lost answer', async () => {
  const first = await openEditor(newPlayCard('GAME'))
  first.change(() => ({ ...GAME, introduction: '三个人 ' }))
  app.service.faults.add({ path: '/agent-card/save', times: 1, loseAnswer: true })
  await first.save()
  first.change((card) => ({ ...card, motto: '写了下去' }))
  const isKept = async () => (await devicePrefs.readText((await devicePrefs.keys('kept_work'))[0] ?? '')) ?? ''
  await expect.poll(isKept, { timeout: 3000 }).toContain('写了下去')

  const made = () => [...app.service.state.agents.values()].filter(({ name }) => name === '合租屋')
  const own = await openEditor(newPlayCard('GAME'), made()[0]?.id)
  own.change((card) => ({ ...card, scene: '后来的世界' }))
  await own.save()
  const later = await openEditor(newPlayCard('GAME'))
  expect(later.card.get().motto).toBe('写了下去')
  await later.save()
  expect(made().map(({ form }) => [form?.scene, form?.motto])).toEqual([
    ['后来的世界', ''],
    ['一个世界', '写了下去'],
  ])
})

test('the form for new cards is empty if the last card was created despite a lost answer', async () => {
  const first = await openEditor(newPlayCard('GAME'))
  // the service trims texts, and returns absolute URLs of pictures
  first.change(() => ({ ...GAME, introduction: '三个人 ', avatarUrl: '/media/agents/10001-face.svg' }))
  app.service.faults.add({ path: '/agent-card/save', times: 1, loseAnswer: true })
  await first.save()
  expect(snackSlot.get()?.text).toContain('不会重复')
  const isKept = async () => (await devicePrefs.keys('kept_work')).length
  await expect.poll(isKept).toBe(1)
  const next = await openEditor(newPlayCard('GAME'))
  expect([next.card.get().name, next.restored.state.get(), snackSlot.get()?.text]).toEqual([
    '',
    undefined,
    '上次写的卡片已经保存好了',
  ])
  await expect.poll(isKept).toBe(0)
})

test('a card that was deleted on another device after a lost answer can be created again', async () => {
  const editor = await openEditor(GAME)
  app.service.faults.add({ path: '/agent-card/save', times: 1, loseAnswer: true })
  await editor.save()
  const ids = () => [...app.service.state.agents.values()].flatMap(({ name, id }) => (name === '合租屋' ? id : []))
  const [first = ''] = ids()
  app.service.state.agents.delete(first)
  editor.change((card) => ({ ...card, motto: '再来一次' }))
  const saved = await editor.save()
  expect(ids()).toEqual([saved?.agentId])
})

test("incomplete content of a card gets defaults, and the narrator takes over a removed character's lines", () => {
  const card = applyCardContent(newPlayCard('GAME'), {
    name: '新',
    cast: [{ name: '甲' }, 3],
    openings: [],
    game: { max_rounds: '30', endings: [{ kind: 'bad' }, { kind: '?' }], event_rate: 'low', round_unit: ' ' },
  })
  expect(card).toMatchObject({
    name: '新',
    cast: [{ name: '甲' }],
    openings: [{ speakerId: NARRATOR_ID, text: '' }],
    stats: [],
    endings: [{ kind: 'BAD' }, { kind: 'NORMAL' }],
    limitRounds: true,
    maxRounds: '30',
    eventRate: 'LOW',
    roundUnit: '回合',
  })
  expect(applyCardContent(GROUP, { name: '别的', game: { stats: [{}] } })).toMatchObject({ name: '合租屋', stats: [] })
  expect(removeCharacter(GROUP, 'storychar-林也').openings).toEqual([{ speakerId: NARRATOR_ID, text: '不是我。' }])
})

test('an AI draft is charged once, keeps what the user has written, and can be undone', async () => {
  const editor = await openEditor({ ...newPlayCard('GROUP'), name: '我的名字' })
  const questions: string[] = []
  const ai = createAiDraft(page, editor, async (question) => Boolean(questions.push(question)))
  const energy = () => app.service.state.people.get('20001')?.purse.energy ?? 0
  const before = energy()
  await ai.run()
  expect(snackSlot.get()?.text).toBe('先写一句你想要的场景')
  ai.setTheme('海边的旅馆')
  app.service.faults.add({ path: '/agent-card/draft', times: 1, loseAnswer: true })
  await Promise.all([ai.run(), ai.run()])
  expect(snackSlot.get()?.text).toContain('不会重复扣能量')
  const opened = somebody('写到一半', 'open')
  await ai.run()
  expect([energy(), ai.state.get()]).toMatchObject([before - 2, { drafting: false, remainingEnergy: before - 2 }])
  expect(questions).toEqual(['AI 帮写每次消耗 2 能量，写好了才扣，没写成不扣。\n\n确定吗？'])
  expect(editor.card.get()).toMatchObject({ name: '我的名字', introduction: expect.stringContaining('海边的旅馆') })

  // the sheet was open for a character that the draft has replaced
  const { cast } = putCharacter(editor.card.get(), opened)
  expect(cast.map(({ id }) => id).at(-1)).toBe('open')
  const [first] = editor.card.get().cast
  if (!first) throw new Error('no cast')
  expect(putCharacter(editor.card.get(), { ...first, name: '改名' }).cast[0]?.name).toBe('改名')

  const replaced = editor.card.get().scene
  ai.setTheme('另一个')
  await ai.run()
  expect(questions[1]).toContain('这次会消耗 2 能量。')
  editor.avatar.set('https://a/new.jpg')
  snackSlot.get()?.action?.onTap()
  expect(editor.card.get()).toMatchObject({ scene: replaced, avatarUrl: 'https://a/new.jpg' })
  expect(editor.card.get().introduction).toContain('海边的旅馆')

  const person = app.service.state.people.get('20001')
  person?.purse.book('energy', 1 - energy(), '花光')
  ai.setTheme('第三个')
  void ai.run()
  await expect.poll(() => ai.state.get()).toMatchObject({ drafting: false, remainingEnergy: 1 })
})

test('a user who leaves during an AI draft gets it later for the same sentence, without paying again', async () => {
  const energy = () => app.service.state.people.get('20001')?.purse.energy ?? 0
  const before = energy()
  const left = { alive: true }
  const first = createAiDraft(left, await openEditor(newPlayCard('GROUP')), async () => true)
  first.setTheme('山里的驿站')
  const running = first.run()
  await expect.poll(() => first.state.get().drafting).toBe(true)
  left.alive = false
  await running
  expect(snackSlot.get()?.text).toContain('用同一句话再点一次「生成」')
  const editor = await openEditor(newPlayCard('GROUP'))
  const again = createAiDraft(page, editor, async () => true)
  expect(again.state.get().theme).toBe('山里的驿站')
  await again.run()
  expect([editor.card.get().scene, energy()]).toEqual([expect.stringContaining('山里的驿站'), before - 2])
})

test('the sentence for an AI draft is restored after a restart of the app', async () => {
  const editor = await openEditor(newPlayCard('GROUP'))
  createAiDraft(page, editor).setTheme('雨夜的电台')
  await expect.poll(() => devicePrefs.keys('unsaved_texts_v1')).toHaveLength(1)
  await session.clearSession()
  await app.signIn('20001')
  const ai = createAiDraft(page, editor)
  await expect.poll(() => ai.state.get().theme).toBe('雨夜的电台')
})

test('a live card needs a limit of 1 to 100000 coins for lucky bags, and loads as it was saved', async () => {
  const card = { ...NEW_LIVE_CARD, ...FACE, setting: '温柔的深夜电台主播小鹿', openingRemarks: '晚上好' }
  const bag = (luckyBagMax: string) => checkLiveCard({ ...card, allowLuckyBag: true, luckyBagMax })?.text
  expect([checkLiveCard(card), bag('1'), bag('100000')]).toEqual([undefined, undefined, undefined])
  expect([bag(''), bag('0')]).toEqual(Array(2).fill('允许发福袋时，请设置每次福袋上限铜币（大于 0）'))
  expect(bag('1.5')).toBe('每次福袋上限要填整数')
  expect(bag('100001')).toBe('每次福袋上限不能超过 100000 铜币')
  expect(allowLuckyBags(card, true).luckyBagMax).toBe('500')
  expect(allowLuckyBags(allowLuckyBags({ ...card, luckyBagMax: '800' }, false), true).luckyBagMax).toBe('800')
  const { agentId } = await saveLiveCard(liveCardToJson({ ...card, luckyBagMax: '800' }, ''), 'r1')
  expect(bodies('/live-card/save')[0]).toMatchObject({ allow_ai_lucky_bag: false, lucky_bag_max_coins: 0 })
  expect(readLiveCard(await fetchLiveCard(agentId))).toEqual({ ...card, luckyBagMax: '0' })
  expect(
    readLiveCard({ like_reply: ' YES ', segment_energy_cost: 0, lucky_bag_max_coins: 250.9, status: 2 }),
  ).toMatchObject({ likeReply: true, autoWarmup: true, segmentEnergyCost: 3, luckyBagMax: '250', isPublic: false })
})
