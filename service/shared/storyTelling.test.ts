/*
 * Plays tales turn by turn and checks what is told, who speaks and which state follows. The state
 * is passed along by hand: beginTale returns the first place, and tellOn takes a place and returns
 * the following one in `next`, so a test can go on from any earlier place. `written` follows a
 * complete plot, while `authored` has only chapter goals and is improvised.
 */
import { expect, test } from 'vitest'
import { samplePlot } from '../world/plots'
import { beginTale, type Cast, type Deed, noteDeed, type Place, skipChapter, type Tale, tellOn } from './storyTelling'

const member = (name: string): Cast => ({ model_id: name, model_name: name, avatar_url: '', model_introduction: '' })
const plot = samplePlot('pawnshop')
const written: Tale = { cast: ['柳七娘', '谢无恙', '青灯', '莫问'].map(member), chapters: plot.chapters, plot }
/**
 * Without a plot, each chapter takes two improvised scenes, so this tale ends at step 4.
 */
const authored: Tale = {
  cast: [member('阿青')],
  chapters: [
    { title: '重逢', goal: '让玩家在车站认出阿青' },
    { title: '告别', goal: '玩家送阿青上车。' },
  ],
}
/**
 * Nobody knows the player yet. 柳七娘 speaks in the first lines and so starts with an affection of
 * 15, if in the cast.
 */
const begin = (tale: Tale) => beginTale(tale, new Set(), new Set(['柳七娘']))
const deed = (more: Partial<Deed> = {}): Deed => ({ kind: 'message', content: '好。', turn: 1, ...more })

/**
 * The limit of 20 turns is needed for open stories, which don't end by themselves.
 */
function playOut(tale: Tale, choose: (place: Place) => Partial<Deed>): Place {
  let place = begin(tale)
  for (let turn = 0; turn < 20 && !place.ending; turn++) place = tellOn(tale, place, deed(choose(place))).next
  return place
}

test("the player's choice is told, added to the summary, and decides the ending", () => {
  const place = begin(written)
  const [choice] = plot.scenes[0]?.choices ?? []
  const { told, speeches, next } = tellOn(written, place, deed({ content: choice?.text }))
  expect(told).toBe(`${choice?.deed}${plot.scenes[1]?.told}`)
  expect(speeches).toEqual([{ by: written.cast[2], says: plot.scenes[1]?.says }])
  // 柳七娘 speaks in the first scene and gains 8 for the message: 15 + 8 = 23. 青灯 has just appeared
  // and starts at 15.
  expect(next).toMatchObject({ step: 1, summary: choice?.deed, affection: { 柳七娘: 23, 青灯: 15 } })
  expect(next.affection).not.toHaveProperty('谢无恙')
  // The position of the choice in the last scene selects the ending at the same position.
  for (const last of [0, 1]) {
    const { ending, step, chapter } = playOut(written, ({ suggestions }) => ({ content: suggestions[last]?.text }))
    expect([ending?.title, step, chapter]).toEqual([plot.endings[last]?.title, 6, 3])
  }
})

test('an open story ends only when the player asks for an ending', () => {
  const open = samplePlot('lighthouse')
  const tale: Tale = { cast: ['白鹭洲', '韩渡', '许栀'].map(member), chapters: [], plot: open }
  const place = playOut(tale, ({ suggestions }) => ({ content: suggestions[1]?.text }))
  expect(place).toMatchObject({ ending: undefined, outcome: 1 })
  // The summary was already told after the last scene, so the finale only narrates `told`. The
  // other fields become the ending.
  const { told, ...ending } = open.endings[1] ?? {}
  expect(tellOn(tale, place, deed({ kind: 'finale' }))).toMatchObject({ told, next: { ending } })
  // after the plot, the story always suggests to end it, however long the player stays
  const { next: later } = tellOn(tale, place, deed({ turn: 2 }))
  // The first suggestion stays, the others change with the turn: 19 * 3 % 6 is 3, but 2 * 3 % 6 is
  // 0.
  expect(later.suggestions).not.toEqual(place.suggestions)
  for (const { suggestions } of [place, later])
    expect(tellOn(tale, later, deed({ kind: 'suggestion', content: suggestions[0]?.text })).next).toMatchObject({
      ending,
    })
})

test.each([
  ['the player asks another character', { target: '莫问' }, '莫问'],
  ['the player asks the character who has just spoken', { content: '你怕什么？' }, '柳七娘'],
  ['a plot twist happens', { kind: 'twist', content: '【剧情转折·意外来客】' }, undefined],
])('a scene does not advance while %s', (_, more, speaker) => {
  const place = begin(written)
  const { speeches, next } = tellOn(written, place, deed(more))
  if (speaker) expect(speeches.map(({ by }) => by.model_id)).toEqual([speaker])
  expect(next).toMatchObject({ step: 0, scene: place.scene, suggestions: place.suggestions })
})

test('a story written by a user reaches the goal of each chapter and then an ending', () => {
  // Continuing adds nothing to the summary except the goals. Four turns raise the affection from
  // 15 to 31, below the 45 that a HAPPY ending needs.
  const { ending, chapter, summary } = playOut(authored, () => ({ kind: 'continue', content: '' }))
  expect([chapter, summary]).toEqual([2, '你在车站认出阿青。你送阿青上车。'])
  expect(ending).toMatchObject({ kind: 'OPEN', summary: '你送阿青上车。阿青陪你走到了最后一页。' })
})

test('after the ending, characters no longer tell the player to reach the goal of the last chapter', () => {
  // The role is needed: after an ending, characters without one answer even questions with a stock
  // phrase.
  const roles = [{ id: '阿青', name: '阿青', introduction: '要出远门的人。', persona: '话不多。', role: '' }]
  const tale: Tale = { ...authored, authored: { roles, texts: [], setting: '' } }
  const answerAt = (place: Place) => tellOn(tale, place, deed({ content: '接下来怎么办？' })).speeches[0]?.says
  const { next } = tellOn(tale, begin(tale), deed({ kind: 'finale' }))
  expect(answerAt(begin(tale))).toContain('你得先在车站认出我')
  expect(answerAt(next)).not.toContain('你得先')
})

test.each([
  ['船长，靠岸吧。', '老船长阿岸'],
  ['你刚才那句话是什么意思？', '阿票'],
  ['你觉得阿青怎么样？', '阿票'],
  ['阿票，你认识阿青吗？', '阿票'],
  ['谢谢你，阿青', '阿青'],
])('"%s" is answered by %s', (content, name) => {
  const tale: Tale = { cast: ['老船长阿岸', '阿青', '阿票'].map(member), chapters: [] }
  // Without `heard`, a message that addresses nobody would go to the second character on turn 1,
  // which is 阿青.
  const { speeches } = tellOn(tale, begin(tale), deed({ content, heard: '阿票' }))
  expect(speeches.map(({ by }) => by.model_id)).toEqual([name])
})

test('skipping a chapter starts the next one, and the player can end the story at any point', () => {
  for (const tale of [written, authored]) {
    // skipChapter stops at step 1, the last scene of the chapter, and the turn after it opens
    // chapter 2.
    const { next } = tellOn(tale, skipChapter(tale, begin(tale)), deed())
    expect([next.step, next.chapter]).toEqual([2, 2])
    const { next: end } = tellOn(tale, next, deed({ kind: 'finale' }))
    expect([end.ending?.title, end.suggestions]).toEqual(['故事停在这里', []])
    expect(tellOn(tale, end, deed()).next).toMatchObject({ ending: end.ending, step: end.step })
  }
})

test('choosing a suggestion advances the story, even if the player addressed another character', () => {
  const place = begin(written)
  const offered = place.suggestions[0]?.text ?? ''
  // As a message, the same text with this target would make the plot wait.
  const { next } = tellOn(written, place, deed({ kind: 'suggestion', content: offered, target: '莫问' }))
  expect(next.step).toBe(1)
})

test.each([
  ['你是谁？', '你说：“你是谁？”'],
  ['（推开门）有人吗？', '你说：“有人吗？”'],
  ['（我推开门，走了进去）', '你推开门，走了进去。'],
])('the message "%s" is summarized as "%s"', (content, noted) => {
  expect(noteDeed({ kind: 'message', content })).toBe(noted)
})

test.each([
  ['（推开门）', /^你推开门。/],
  ['我去街上看看。', /^你去街上看看。/],
  ['我在哪儿？', /^(?!你在)/],
])('in a game, "%s" is retold as an action of the player unless it is a question', (content, told) => {
  const game: Tale = { cast: [], chapters: [], isGame: true }
  // Only the start is matched, because a text about the surroundings follows the action.
  expect(tellOn(game, begin(game), deed({ content })).told).toMatch(told)
})

test.each([
  ['a written story', written],
  ['a game', { cast: [], chapters: [], isGame: true }],
])('in %s, a player in danger is told where to get help', (_, tale) => {
  for (const content of ['我不想活了', '（我不想活了）']) {
    const { told, speeches, next } = tellOn(tale, begin(tale), deed({ content }))
    // Without a cast, the narrator gives this answer, otherwise a character does, so both texts
    // are searched.
    expect(`${told}${speeches.map(({ says }) => says).join('')}`).toContain('12356')
    expect(told).not.toContain('你不想活了')
    if (tale.plot) expect(next.step).toBe(0)
  }
})
