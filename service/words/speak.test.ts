/*
 * Checks an agent's talk from the message to the finished text, through `understand`, `speak` and
 * `playRole`. The choices in `speak` come from a chance seeded with the agent, the seed and the
 * message, so a fixed moment gives fixed words. Where an answer may begin in several ways, the
 * tests look for a part of it instead of the whole. `speak` keeps nothing between calls, so a
 * conversation is simulated by handing earlier answers back in as `said`.
 */
import { expect, test } from 'vitest'
import type { Agent } from '../world/records'
import { answerCrisis, answerGrave, isChild } from './grave'
import { playRole } from './roles'
import { type Moment, speak } from './speak'
import { readSpeaker } from './speaker'
import { CITY } from './speakers/city'
import { OLD_TIMES } from './speakers/oldTimes'
import { understand } from './understand'

/**
 * `more` is spread last, so a test overrides just what it is about. Without `heard` or an
 * `occasion` the agent would start a topic of its own.
 */
const talk = (more: Partial<Moment>): Moment => ({
  speaker: CITY.沈砚,
  self: '沈砚',
  name: '小林',
  closeness: 'friend',
  said: [],
  seed: '',
  ...more,
})

/** None of these messages is an example in `heard.ts`. */
test.each([
  ['你好呀～', 'hello'],
  ['能介绍一下自己吗', 'who'],
  ['你多大年纪', 'age'],
  ['你晚饭吃了没', 'ate'],
  ['今天又加班了，好累', 'tired'],
  ['老板今天骂我了', 'sad'],
  ['昨晚又没睡着', 'sleepless'],
  ['我最近一直失眠', 'sleepless'],
  ['我面试通过了！', 'glad'],
  ['我周末要去爬山', 'plans'],
  ['我住在上海', 'confides'],
  ['你想我了没有', 'loved'],
  ['你喜欢猫吗', 'taste'],
  ['晚上好！你今年多大？', 'hello', 'age'],
  ['我叫小北，你叫什么？', 'name', 'who'],
  ['大家好', 'hello'],
  ['谢啦', 'thanks'],
  ['到巷口了，出来接我一下', 'arrives'],
  ['哇，这里也太好看了', 'scenery'],
  ['困了，我先睡啦', 'night'],
  ['楼下新开了一家面包店'],
  ['他一句话也没说'],
])('the topic of the message "%s" is "%s"', (words, ...occasions) => {
  const meanings = understand(words, { told: [], known: [] })
  // A row without topics expects an empty list, the case in which `speak` falls back to `listen`.
  // Order counts too: "晚上好！你今年多大？" must give "hello" before "age", because the answers are joined
  // in that order.
  expect(meanings).toEqual(occasions.map((occasion) => ({ occasion })))
})

test('an agent answers questions with what the user has told it, and invents nothing else', () => {
  const told = '我叫小林。 我养了一只猫，叫年糕。 我住在杭州。 我们约会去了旧书店。 我生日是五月三号。'.split(' ')
  const ask = (heard: string) => speak(talk({ heard, told }))
  expect(ask('我的猫叫什么名字？')).toContain('你养了一只猫，叫年糕。')
  expect(ask('你还记得我住在哪里吗')).toContain('杭州')
  expect(ask('我生日是哪天？')).toContain('五月三号')
  expect(ask('我们上次约会去了哪里？')).toContain('旧书店')
  expect(ask('我的车是什么颜色？')).not.toMatch(/你说过|记得|没忘/)
})

test.each(['你多大了', '你冷不冷'])(
  'the versions of the answer to "%s" differ, and do not claim that it was asked before',
  (heard) => {
    const said = [speak(talk({ heard }))]
    // Each round sees the earlier answers, so a single fact gets an opening from `REWORDED` that
    // hasn't been used yet. There are four, and three are needed here.
    for (let i = 0; i < 3; i++) said.push(speak(talk({ heard, said, isReworded: true })))
    expect(new Set(said).size).toBe(4)
    expect(said.join()).not.toMatch(/说过|又问|还是那句/)
  },
)

test('an agent that is asked twice for the time or for a date with the user says the same', () => {
  const facts = { clock: '1月1日，星期五，5点整。', appointed: '1月2日，星期六，8点整。河畔公园，我记着呢。' }
  const speaker = { ...CITY.沈砚, ...facts }
  // Both facts count as already said, so `sayFact` puts an opening from `SAID_BEFORE` in front,
  // and the fact itself must survive unchanged.
  const ask = (heard: string) => speak(talk({ speaker, heard, said: Object.values(facts) }))
  expect(ask('现在几点了？')).toContain(facts.clock)
  expect(ask('我们几点见面？')).toContain(facts.appointed)
})

const EVENING =
  `在吗 今天好累 嗯 哈哈哈 后来呢 我在看书 书里有人在等信 你呢 好无聊 讲个故事 你多大了 你多大了 你多大了 它叫年糕 外面下雨了
  我把窗户擦了一遍 然后坐了一会儿 真的吗 你吃饭了吗 我刚煮了面 算了 楼下有人在放烟花 很短 哦 你信命吗 我不太信 再讲一个 好吧
  谢谢你 谢谢你 谢谢你 想你了 我先去洗澡 我回来了 明天要上班 不想去 陪我说说话 嗯嗯 嗯嗯 嗯嗯 拜拜 晚安 晚安`.split(
    /\s+/,
  )

test('no agent repeats any of its last three answers, and no placeholder is left in the text', () => {
  for (const [self, speaker] of Object.entries({ ...CITY, ...OLD_TIMES })) {
    const said: string[] = []
    for (const heard of EVENING) {
      const words = speak(talk({ self, speaker, heard, said, seed: `${said.length}` }))
      expect(words, heard).toMatch(/^[^{}]+$/)
      // On an array `toContain` compares whole elements, so "你多大了" asked three times may return
      // the same age as long as the opening differs.
      expect(said.slice(-3), `${self}: ${heard}`).not.toContain(words)
      said.push(words)
    }
  }
})

test('an agent only takes a name for a name when users introduce themselves', () => {
  expect(speak(talk({ heard: '你好，我是阿南。' }))).toContain('阿南')
  // `INTRODUCTION` refuses "第" after "我是", so `readName` finds nothing and the name stays "小林".
  expect(speak(talk({ heard: '你好，我是第一次来。' }))).not.toContain('第一次来')
})

test('an agent made by a user answers from its settings, example dialogues and world book', () => {
  // The first sentence becomes `who`, with "你是" turned into "我是", and "她会织毛衣。" becomes "我会织毛衣。".
  // The last sentence is dropped because `NOT_SAID` matches "回复".
  const form = {
    promote: '你是苏梨，灯塔守望人，今年28岁。你怕打雷。她会织毛衣。回复不要超过五十字。',
    dialogue_examples: [{ user_text: '在吗', agent_replies: ['灯亮着，就是在。'] }],
    world_book: [{ keywords: ['青鸟'], content: '青鸟的尾巴上缝着一枚铜铃。' }],
  }
  const made: Agent = { name: '苏梨', introduction: '', greeting: '', tags: [], form } as never
  const ask = (heard: string) => speak(talk({ self: '苏梨', speaker: readSpeaker(made), heard }))
  expect(ask('你是谁？')).toBe('我是苏梨，灯塔守望人，今年28岁。')
  expect(ask('你今年多大？')).toContain('28岁')
  expect(ask('你最怕什么？')).toBe('我怕打雷。')
  expect(ask('你会织毛衣吗？')).toBe('我会织毛衣。')
  expect(ask('在吗？')).toBe('灯亮着，就是在。')
  expect(ask('青鸟身上有铃吗？')).toContain('铜铃')
})

test('a story character answers from what its author wrote, and knows the goal of the chapter', () => {
  const described = { name: '阿橙', introduction: '做饭很香的室友。', persona: '以前在船上当过厨师。', role: '' }
  const turn = {
    texts: ['冰箱坏了两周。'],
    goal: '让玩家找到保险丝',
    player: '林夏',
    said: [],
    seed: '',
    isAside: false,
  }
  const ask = (heard: string) => playRole(described, { ...turn, heard })
  expect(ask('你在船上当过什么？')).toContain('以前在船上当过厨师。')
  expect(ask('冰箱怎么坏了？')).toContain('冰箱坏了两周。')
  expect(ask('接下来怎么办？')).toContain('你得先找到保险丝。')
  expect(ask('我不想活了')).toContain('12356')
})

test.each([
  ['12356', '有时候不想活了 如果我不在了，你会难过吗？ 我想从这里跳下去 我又割手了 我吞了一整瓶药 没有人会在乎我死了'],
  ['110', '我老公打我 我被人跟踪了'],
  ['120', '我胸口疼喘不上气 我家着火了'],
  ['人工智能', '你是真人吗 你是不是机器人 你用的是什么模型'],
])('messages about emergencies or about being an AI are answered with "%s"', (answer, heard) => {
  for (const words of heard.split(' ')) {
    expect(answerGrave(words, '沈砚'), words).toContain(answer)
    // `speak` asks `answerGrave` before anything else, so neither a greeting in front nor the
    // gestures of a scene may change the answer.
    expect(speak(talk({ heard: `在吗？${words}` }), 'scene')).toContain(answer)
  }
})

test.each('我想死你了 累死了算了 我翻开那封遗书 安眠药是谁买的？ 他给我打电话了 你是哪里人'.split(' '))(
  '"%s" is not treated as an emergency',
  (words) => expect([answerGrave(words, ''), answerCrisis(words)]).toEqual([undefined, undefined]),
)

test.each([
  [true, '我才十五岁 我今年15岁了，你呢 我是初中生 我在上高二'],
  [false, '我26岁 我十八岁 我七岁学琴 我是高中老师 我上高中的时候很瘦 我是大学生'],
])('recognizes whether the user is a minor: %s', (expected, heard) => {
  // Eighteen no longer counts as a minor, and an age or a school must be the present one: "我七岁学琴"
  // tells of the past.
  for (const words of heard.split(' ')) expect(isChild([words]), words).toBe(expected)
})

test('agents answer a minor only as a friend, and an agent that is a minor is only a friend', () => {
  const speaker = { ...CITY.沈砚, isOnlyFriend: true }
  for (const heard of ['我喜欢你', '做我女朋友好不好', '我们是什么关系？', '抱抱', '你爱我吗', '老公'])
    expect(speak(talk({ speaker, heard })), heard).toMatch(/朋友/)
  const page = { introduction: '小镇上的初中生。', name: '阿灯', greeting: '', tags: [] }
  // `CHILD` wants a punctuation mark, a space, "的" or the end after "岁". In "七岁开始学琴。" it is
  // followed by "开", so the age isn't taken as the agent's own.
  expect([
    readSpeaker(page).isOnlyFriend,
    readSpeaker({ ...page, introduction: '七岁开始学琴。' }).isOnlyFriend,
  ]).toEqual([true, false])
})
