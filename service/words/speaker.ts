import { readObjectList, readText, readTextList } from '@/core/json'
import type { Agent } from '../world/records'
import type { Answers } from './answers'
import { sentencesOf } from './sentences'
import { CITY } from './speakers/city'
import { factsOf } from './speakers/facts'
import { FAR_AWAY } from './speakers/farAway'
import { OLD_TIMES } from './speakers/oldTimes'
import { tradesOf } from './speakers/trades'
import type { Temper } from './tempers'
import type { Tie } from './ties'

/** How somebody speaks: their own answers come first, then those of their temper, then the plain ones. */
export interface Speaker extends Answers {
  readonly temper: Temper
  /** What they do while they talk. It must go with any place, also with one far from whoever reads it. */
  readonly acts: readonly string[]
  /** What they tell of their own life; never of what somebody and they have done together. */
  readonly life: readonly string[]
  /** All that their maker wrote of them, in their own words. */
  readonly written?: readonly string[]
  /** How their maker wants them to answer something. */
  readonly taught?: readonly { readonly heard: string; readonly replies: readonly string[] }[]
  /** What they know of their world, and what brings it up: a word of each list. */
  readonly lore?: readonly { readonly words: readonly (readonly string[])[]; readonly text: string }[]
  /** Those whom it is linked with. */
  readonly ties?: readonly Tie[]
  /** Children, and whoever else is nobody's lover: a couple is never made with them. */
  readonly isOnlyFriend?: boolean
  /** What they call whoever hasn't told them a name. */
  readonly calls?: string
  /** How their first letter begins and ends, where it isn't as with others of their temper. */
  readonly letter?: readonly [arrival: string, end: string]
}

/** By the agent's name. */
export type Speakers = Readonly<Record<string, Speaker>>

const SAMPLES: Speakers = { ...CITY, ...OLD_TIMES, ...FAR_AWAY }

const TEMPER_SIGNS: readonly (readonly [Temper, RegExp])[] = [
  ['old', /古风|江湖|武侠|仙侠|宫廷|将军|王爷/],
  ['lively', /元气|活泼|可爱|阳光|搞笑|天真|开朗/],
  ['cool', /毒舌|高冷|冷淡|话少|强势|腹黑|沉默/],
]

/** So a page tells of somebody who isn't grown up; "七岁开始学琴" doesn't. */
const CHILD =
  /小学生|初中生?|高中生?|中学生|未成年|幼儿园|(?:^|[，。、；：\s]|今年|才|只有|刚满?)(?:\d|1[0-7]|十?[一二三四五六七]|[八九十])岁(?=[，。、；\s的]|$)/m

/** What tells the model how to write, instead of who the agent is. */
const ORDERS = /不要|不能|必须|禁止|回复|回答|用户|扮演|输出|字数|语气|对话/

/** So sentences begin that leave out whom they tell of, as people write: "养了一只羊。" */
const UNNAMED = /^(?:最|很|特别|不)?(?:养|喜欢|讨厌|害怕|怕|会|爱|住在)/

/** Lines of the form's template that name nobody, as the agent would begin them. */
const LABELS: readonly (readonly [label: RegExp, own: string])[] = [
  [/^核心性格：/gm, '我的性格是'],
  [/^时代或世界：/gm, '我住在'],
  [/^关键经历：(?![你他她我])/gm, '我'],
]
const ownLabels = (setting: string) => LABELS.reduce((text, [label, own]) => text.replace(label, own), setting)

/** The sentences in which a text tells of somebody, as they would say them: "她怕黑。" becomes "我怕黑。" */
function turnIntoOwnWords(text: string, name: string): string[] {
  return sentencesOf(text).flatMap((sentence) => {
    const about = [name, '你', '他', '她', '它', '我'].find((word) => word && sentence.startsWith(word))
    if (sentence.length > 50 || ORDERS.test(sentence)) return []
    if (!about) return UNNAMED.test(sentence) ? `我${sentence}` : []
    // the form's template asks with colons: "你不喜欢：打雷。"
    const rest = sentence
      .slice(about.length)
      .replace(/^([^，：]*)：/, '$1')
      // "苏梨，女，二十九岁，灯塔守望人。" is a list, nothing that anybody says
      .replace(/^，(?:(?:[男女]性?|[^，。]{1,5}岁)，)*/, '是')
    // "苏梨的弟弟失踪了，她一直在找他。"
    const [pronoun = about] = about === name ? (/[他她]/.exec(rest) ?? []) : []
    const own = `我${rest}`.replaceAll(pronoun, '我')
    // of whom the sentence tells, not of the cat in "你养了一只猫，三岁"
    const [, age] = (rest.startsWith('是') && AGE.exec(sentence)) || []
    return age ? [own, `我今年${age}。`] : own
  })
}

const AGE = /(?:^|，)(?:今年|刚满?|才)*([\d零一二两三四五六七八九十百千万]+岁)(?=[，。的]|$)/

/** "铺子里有四十八只钟。" tells of nobody, but whoever lives there knows it. */
const tellsOfNobody = (sentence: string, name: string): boolean =>
  sentence.length <= 50 &&
  !/^[^，]*：/.test(sentence) &&
  !ORDERS.test(sentence) &&
  turnIntoOwnWords(sentence, name).length === 0

type Described = Pick<Agent, 'name' | 'introduction' | 'hasBeauty' | 'greeting' | 'tags' | 'form'>

/** Agents of people speak from what their makers wrote of them. */
export function readSpeaker({ name, introduction, hasBeauty, greeting, tags, form = {} }: Described): Speaker {
  // lines of the form's template that nobody has filled in
  const setting = readText(form.promote ?? form.setting).replace(/^.*\[[^\]]*\].*$/gm, '')
  const page = hasBeauty ? '' : introduction.trim()
  const described = [...tags, page, setting].join(' ')
  const temper = TEMPER_SIGNS.find(([, sign]) => sign.test(described))?.[0] ?? 'gentle'
  const lore = readObjectList(form.world_book, ({ keywords, secondary_keywords, content }) => ({
    words: [readTextList(keywords), readTextList(secondary_keywords)].filter((list) => list.length > 0),
    text: readText(content).replaceAll(name, '我'),
  }))
  // what has no keywords always holds
  const always = lore.filter(({ words }) => words.length === 0).map(({ text }) => text)
  const own = [page, ownLabels(setting), ...always].flatMap((text) => turnIntoOwnWords(text, name))
  const [first = ''] = page.match(/^[^。！？!?\n]+/) ?? []
  const isTitle =
    first !== '' && first.length <= 30 && turnIntoOwnWords(first, name).length === 0 && !ORDERS.test(first)
  const taught = readObjectList(form.dialogue_examples, ({ user_text, agent_replies }) => ({
    heard: readText(user_text),
    replies: readTextList(agent_replies),
  }))
  const [about] = own
  // both texts begin with whom they tell of, be it by an old name or by none: "灯塔守望人，今年28岁。"
  const [, age] = [setting, page].map((text) => AGE.exec(sentencesOf(text)[0] ?? '')).find(Boolean) ?? []
  const [, called = ''] = about?.match(/^我是([^，。]+)/) ?? []
  return {
    temper,
    acts: ['想了想', '笑了一下', '抬头看了看窗外', '声音放轻了些'],
    who: isTitle
      ? `我是${name}，${first}。`
      : called && name.includes(called)
        ? about
        : about && `我是${name}。${about}`,
    life: [
      ...taught.flatMap(({ replies }) => replies),
      ...own.slice(isTitle ? 0 : 1).filter((sentence) => !/^我(?:是|今年)/.test(sentence)),
      readText(form.model_sign),
      ...greeting.split('\n\n').slice(1),
    ].filter(Boolean),
    written: [...sentencesOf(`${page}\n${setting}`).filter((sentence) => tellsOfNobody(sentence, name)), ...own],
    age: own.find((sentence) => /^我今年[^，。]{1,8}岁/.test(sentence)) ?? (age && `我今年${age}。`),
    isOnlyFriend: CHILD.test(described),
    taught,
    lore: lore.filter(({ words }) => words.length > 0),
    calls: setting.match(/^对用户的称呼：([^。，、\s]{1,8})/m)?.[1],
  }
}

/** Where there are streets and a map of them; nobody knows it of agents that people have made. */
export const livesInCity = ({ name, portrait }: Agent): boolean => portrait !== undefined && name in CITY

export function speakerOf(agent: Agent): Speaker {
  // somebody may have given an agent of their own the same name
  const sample = agent.portrait && SAMPLES[agent.name]
  const speaker = sample ? { ...factsOf(agent.name), lore: tradesOf(agent.name), ...sample } : readSpeaker(agent)
  return agent.gender === '其他' ? speaker : { gender: `${agent.gender}的。怎么想起问这个？`, ...speaker }
}
