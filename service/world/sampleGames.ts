/*
 * Holds the values of the sample games and, for games without a plot, what the player can do and
 * what comes of it. SAMPLE_GAME is the complete set, and a card's entry in GAMES is laid over it.
 * In PLAYS, the text of a chosen move goes to tell together with the turn, and tell answers with
 * the next piece of the story. It keeps no state, so its caller has to count the turns.
 */
import type { JsonObject } from '@/core/json'
import { chanceOf, takeTurn } from './chance'
import type { Choice } from './plots'
import { VERDICTS } from './sampleTales'

/**
 * Values that fail at their minimum start above it, such as 体力 at 80. 车票 starts at 0, its minimum,
 * so it leaves failAtMin off.
 */
export const stat = (name: string, initial: number, max: number, desc: string, failAtMin = false): JsonObject => ({
  name,
  initial,
  min: 0,
  max,
  desc,
  fail_at_min: failAtMin,
})

/** The first text of each game also mentions these values. */
export const GAMES: Record<string, JsonObject> = {
  末班地铁: {
    stats: [stat('体力', 80, 100, '跑、熬夜和撬门都要它', true), stat('车票', 0, 4, '找齐四张，列车才会停下来')],
    max_rounds: 12,
    round_unit: '站',
    endings: [
      { title: '天亮之前', condition: '车票达到 4', kind: 'GOOD' },
      { title: '终点站', condition: '站数用完而车票不足', kind: 'NORMAL' },
      { title: '多出来的一站', condition: '从不提问', kind: 'HIDDEN' },
    ],
  },
  听风楼: {
    stats: [stat('银两', 30, 300, '买消息、发工钱都要它', true), stat('名声', 0, 10, '有名声，才有人来买真消息')],
    max_rounds: 12,
    round_unit: '日',
    endings: [
      { title: '楼上有灯', condition: '名声达到 8', kind: 'GOOD' },
      { title: '关张大吉', condition: '名声不足', kind: 'NORMAL' },
      { title: '天下无事', condition: '一条假消息也没有卖过', kind: 'HIDDEN' },
    ],
  },
  二十问: {
    stats: [stat('线索', 0, 20, '每一句“是”和“不是”都算')],
    max_rounds: 20,
    round_unit: '问',
    endings: [
      { title: '比秘密大一点', condition: '线索达到 12', kind: 'GOOD' },
      { title: '它还在想', condition: '线索不足', kind: 'NORMAL' },
    ],
    event_rate: 'LOW',
  },
}

/**
 * An entry of GAMES replaces whole keys and merges no lists: 二十问 brings its own stats and endings
 * and keeps just unlimited_rounds from here.
 */
export const SAMPLE_GAME: JsonObject = {
  stats: [stat('体力', 80, 100, '跑、熬夜和打架都要它', true), stat('线索', 0, 10, '')],
  unlimited_rounds: false,
  max_rounds: 12,
  round_unit: '回合',
  endings: [
    { title: '天亮之前', condition: '线索达到 8 以上', kind: 'GOOD' },
    { title: '原地不动', condition: '回合用完而线索不足', kind: 'NORMAL' },
    { title: '多出来的一站', condition: '从不提问', kind: 'HIDDEN' },
  ],
  event_rate: 'MEDIUM',
}

/** The player's role and, for games without a plot, the possible moves with their results. */
export interface Play {
  readonly role: string
  /** Three are offered at a time. */
  readonly moves?: readonly Pick<Choice, 'label' | 'text'>[]
  readonly tell?: (said: string, turn: number) => string
}

const TRADES: readonly Choice[] = [
  { label: '说真话', text: '（把知道的真话告诉客人）', deed: '你说了真话。客人听完，说会把这家铺子的名字告诉别人。' },
  { label: '编一条', text: '（编了一条假消息）', deed: '你编了一条，自己都快信了。客人一出门，就讲给了半条街。' },
  { label: '先倒茶', text: '（不谈买卖，先倒了一碗茶）', deed: '茶钱算你的。客人喝完才开口，这一回，他欠你一个人情。' },
]
const CALLERS = [
  '隔天，伙计醒了。来的是一位镖师，他想知道城西那口箱子到底有多重。',
  '隔天下雨，屋顶漏在账本上。一位撑伞的妇人来打听，她丈夫上个月去了哪里。',
  '隔天，两位仇家一前一后进了门，都要买对方的下落。',
  '隔天，捕头来了，只看着东边的窗。他想知道，你知道多少。',
  '隔天，有人送来一个空信封，说里头装的是人情，想换一条消息。',
  '隔天，一位说书人坐下，想买一个还没有人听过的结局。',
  '隔天，对街的铺子派了人来，想知道你的消息都从哪里来。',
  '隔天，来的是个孩子，手里攥着一枚铜钱，想问他的猫在哪里。',
  '隔天，一个戴斗笠的人站在门口，想知道今晚城门几时关。',
  '隔天，前任掌柜回来了。他想知道，你后悔了没有。',
  '隔天，第一位客人又来了。他想把那个名字，再买一遍。',
]

/**
 * Each question contains 吗, by which tell recognizes one, so no offered move meets the silent
 * answer.
 */
const QUESTIONS = [
  ['问用处', '它每天都用得到吗？'],
  ['问样子', '它是圆的吗？'],
  ['问在哪里', '它现在在这间屋子里吗？'],
  ['问轻重', '它一只手拿得动吗？'],
  ['问颜色', '它是白色的吗？'],
  ['问声音', '它会发出声音吗？'],
  ['问年纪', '它比我老吗？'],
  ['问价钱', '它买得到吗？'],
  ['问味道', '它有味道吗？'],
  ['问主人', '它只属于一个人吗？'],
  ['问白天', '天亮以后还看得见它吗？'],
  ['问冷热', '它摸起来是凉的吗？'],
  ['问从前', '我小时候见过它吗？'],
  ['问数目', '世上只有一个吗？'],
  ['问变化', '它会变样子吗？'],
  ['问坏处', '它会坏掉吗？'],
  ['问用法', '要用两只手吗？'],
  ['问大小', '口袋里放得下它吗？'],
] as const

export const PLAYS: Record<string, Play> = {
  末班地铁: { role: '坐过了站的乘客' },
  听风楼: {
    role: '刚接手铺子的新掌柜',
    moves: TRADES,
    // The deed is found by the exact text of the move. Words of the player's own match none and
    // add no deed, but the caller is still taken, at position 0 for turn 1.
    tell: (said, turn) => `${TRADES.find(({ text }) => text === said)?.deed ?? ''}${takeTurn(CALLERS, turn - 1)}`,
  },
  二十问: {
    role: '来猜谜的人',
    moves: QUESTIONS.map(([label, text]) => ({ label, text })),
    // One of these four characters anywhere makes it a question: "它是圆的吗" gets a verdict, "它是圆的"
    // gets the silence.
    tell: (said) =>
      /[？?吗呢]/.test(said) ? chanceOf(said).pick(VERDICTS.二十问 ?? []) : '它没有出声，在等你的下一个问题。',
  },
}
