/*
 * Checks that characters and the narrator of a story speak from what its author wrote. A
 * description becomes a Role through readRole, and playRole answers one heard line from it,
 * together with the story's texts, chapters and other people. The narrator cases add each result
 * to `said` before the next turn, because what counts as fresh is judged by that list.
 */
import { expect, test } from 'vitest'
import { narrate } from '../scenes'
import { findAnswers } from './findAnswers'
import { playRole, type Surroundings } from './playRole'
import { readRole } from './readRole'

/**
 * 林也's labelled lines are read differently from plain prose: "经历：当过三年水手。" becomes "林也以前当过三年水手。",
 * while the line after "说话方式：" is dropped, so nobody says it.
 */
const PEOPLE = [
  {
    name: '阿橙',
    introduction: '做饭很香，也很容易着火的那位室友。',
    persona: '热心又冒失，闯了祸先笑。以前在船上当过厨师，最怕没人吃他做的饭。想攒钱开一家小面馆。其实很在意玩家。',
    role: '玩家的室友，住在隔壁',
  },
  {
    name: '林也',
    introduction: '夜里上班，白天睡觉，冰箱里的布丁是她的。',
    persona: '性格：话少。\n经历：当过三年水手。\n说话方式：喜欢反问。\n在医院当夜班护士，养了一只叫煤球的猫。',
    role: '',
  },
  {
    name: '周船长',
    introduction: '从没晚点过。',
    persona: '严厉，说话短，开了二十年渡轮。丈夫以前也是船长，十年前在海上失踪。',
    role: '',
  },
  {
    name: '秦姨',
    introduction: '老街面馆的老板娘。',
    persona: '嗓门大，心软。拿手的是葱油拌面。',
    role: '',
  },
  { name: '小满', introduction: '趴在桌上画画的孩子。', persona: '怕打雷。', role: '' },
  { name: '小禾', introduction: '隔壁的高中生。', persona: '二十四岁以前想去看海。', role: '' },
]
/**
 * Split at the comma, the goal gives 小禾 "布丁是我吃掉的。" and 阿橙 "我烧坏了保险丝。": a confession goes only to
 * the one whose name starts the clause.
 */
const AROUND: Surroundings = {
  texts: ['三号公寓的冰箱坏了两周。', '厨房里飘出一股焦味。', '夜班护士林也一直在等一封信。'],
  chapters: [{ title: '停电', goal: '玩家发现布丁是小禾吃掉的，阿橙承认自己烧坏了保险丝' }],
  others: PEOPLE,
  player: '林夏',
}
const LUGGAGE = ['门口多了一只行李箱。', '行李箱里是房东的旧账本。']
const ask = (name: string, heard: string, said: readonly string[] = []) => {
  const described = PEOPLE.find((one) => one.name === name) ?? expect.unreachable()
  return playRole({ heard, said, seed: '' }, readRole(described), { ...AROUND, texts: [...AROUND.texts, ...LUGGAGE] })
}

test.each([
  ['阿橙', '你是谁？', '我是阿橙。我是做饭很香，也很容易着火的那位室友。'],
  ['阿橙', '你会做什么菜？', '我是做饭很香，也很容易着火的那位室友。'],
  ['阿橙', '你以前是做什么的？', '我以前在船上当过厨师。'],
  ['阿橙', '你怕什么？', '最怕没人吃我做的饭。'],
  ['阿橙', '你有什么愿望？', '我想攒钱开一家小面馆。'],
  ['阿橙', '你和我是什么关系？', '我是你的室友。'],
  ['阿橙', '你觉得林也怎么样？', '林也？夜里上班，白天睡觉，冰箱里的布丁是她的。'],
  ['阿橙', '保险丝怎么坏了？', '我烧坏了保险丝。'],
  ['小禾', '布丁是谁吃的？', '布丁是我吃掉的。'],
  ['林也', '你以前是做什么的？', '我以前当过三年水手。'],
  ['林也', '林也，你有宠物吗？', '我养了一只叫煤球的猫。'],
  ['阿橙', '冰箱怎么了？', '三号公寓的冰箱坏了两周。'],
  ['林也', '（打开冰箱，看了一眼布丁）', '冰箱里的布丁是我的。'],
  ['阿橙', '箱子里装的是什么？', '行李箱里是房东的旧账本。'],
  ['阿橙', '（打开行李箱）里面是什么？', '行李箱里是房东的旧账本。'],
  ['秦姨', '秦姨，今天有什么吃的？', '拿手的是葱油拌面'],
  ['秦姨', '我来一碗葱油拌面。', /这就来|马上|等/],
  ['小满', '你是谁？', '我是趴在桌上画画的孩子'],
  ['阿橙', '你刚才那句话是什么意思？', '意思'],
  ['阿橙', '你为什么攒钱？', '我想攒钱开一家小面馆。'],
  ['周船长', '船长，你开船多久了？', '二十年'],
  ['周船长', '你丈夫呢？', '我丈夫以前也是船长'],
  ['周船长', '你家里有谁？', '我丈夫'],
  ['林也', '你在等什么？', '我一直在等一封信。'],
  ['林也', '我叫什么？', '林夏'],
  ['林也', '我不想活了', '12356'],
  ['小禾', '做我女朋友好不好', '朋友'],
])('%s hears "%s" and answers from what was written: %s', (name, heard, answer) => {
  // A string only has to occur somewhere in the answer, which may open with a gesture in brackets.
  expect(ask(name, heard)).toMatch(answer)
})

test('whoever only tells something isn’t answered with a word of it', () => {
  // A strict match needs two names from the question in the sentence. With fewer the rating is 0,
  // below the floor of 1, so nothing is returned.
  expect(findAnswers('这面包真好吃', ['我是面包店的学徒。'], [], true)).toEqual([])
})

test('what nobody has written is answered plainly, and never with the hints of a mystery', () => {
  const said: string[] = []
  for (const heard of [
    '你喜欢音乐吗？',
    '你相信命运吗？',
    '外面在放烟花',
    '（往前走了一步）',
    '（没有回答，等对方先开口）',
    '你去过北方吗？',
  ])
    said.push(ask('林也', heard, said))
  expect(said.join('')).not.toMatch(/回不了头|别相信|玩家|undefined|\{/)
})

test('a narrator draws on the place of the story, and says nothing twice in twenty scenes', () => {
  const said: string[] = []
  // Twelve place lines, six thing lines and three memories make 21, enough for twenty turns,
  // though SCENES alone has 16.
  for (let turn = 0; turn < 20; turn++) said.push(narrate(`${turn}`, said, AROUND.texts))
  expect(new Set(said).size).toBe(20)
  expect(said.filter((text) => /公寓|厨房|冰箱/.test(text)).length).toBeGreaterThan(15)
})

test('a narrator who knows one sentence of a story tells it once', () => {
  const said: string[] = []
  // Once told, the single memory is filtered out, and both halves come from SCENES.
  for (let turn = 0; turn < 5; turn++) said.push(narrate(`${turn}`, said, ['有一颗星在等你给它取名。']))
  expect(said.filter((text) => text.includes('取名'))).toHaveLength(1)
})

test('nobody is told to do what they have just done', () => {
  const role = readRole(PEOPLE[0] ?? expect.unreachable())
  const chapters = [{ title: '望远镜', goal: '玩家在望远镜里看见一颗星' }]
  const answer = (heard: string, isDone = false) =>
    playRole({ heard, said: [], seed: '' }, role, { ...AROUND, chapters: chapters.map((one) => ({ ...one, isDone })) })
  expect(answer('我现在该做什么？')).toContain('你得先在望远镜里看见一颗星')
  expect(answer('我现在该做什么？', true)).not.toContain('你得先')
  // This tells and doesn't ask, so the aim is left out although its chapter is still open.
  expect(answer('我从望远镜里看见那颗星了')).not.toContain('你得先')
})
