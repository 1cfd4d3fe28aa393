import { readObjectList, readText, readTextList } from '@/core/json'
import type { Agent } from '../world/records'
import type { Answers } from './answers'
import { sentencesOf } from './sentences'
import { CITY } from './speakers/city'
import { FAR_AWAY } from './speakers/farAway'
import { OLD_TIMES } from './speakers/oldTimes'

/** How somebody speaks: their own answers come before those of `answers.ts`. */
export interface Speaker extends Answers {
  /** What they do while they talk. It must go with any place, also with one far from whoever reads it. */
  readonly acts: readonly string[]
  /** What they tell of their own life; never of what somebody and they have done together. */
  readonly life: readonly string[]
  /** What they only tell when they are asked for it. */
  readonly knows?: readonly string[]
  /** How their maker wants them to answer something. */
  readonly taught?: readonly { readonly heard: string; readonly says: readonly string[] }[]
  /** Children, and whoever else is nobody's lover: a couple is never made with them. */
  readonly isOnlyFriend?: boolean
  /** What they call whoever hasn't told them a name. */
  readonly calls?: string
}

/** By the agent's name. */
export type Speakers = Readonly<Record<string, Speaker>>

const SAMPLES: Speakers = { ...CITY, ...OLD_TIMES, ...FAR_AWAY }

/** So a page tells of somebody who isn't grown up; "七岁开始学琴" doesn't. */
const CHILD =
  /小学生|初中生?|高中生?|中学生|未成年|幼儿园|(^|[，。、；：\s]|今年|才|只有|刚满?)(\d|1[0-7]|十?[一二三四五六七]|[八九十])岁(?=[，。、；\s的]|$)/m

/** What tells the model how to write, or has a gap that nobody has filled in. */
const NOT_SAID = /不要|不能|必须|禁止|回复|回答|用户|扮演|输出|字数|语气|对话|\[/

/** The sentences in which a text tells of somebody, as they would say them: "她怕黑。" becomes "我怕黑。" */
function turnIntoOwnWords(text: string, name: string): string[] {
  return sentencesOf(text).flatMap((sentence) => {
    const words = sentence.trim()
    if (words.length > 50 || NOT_SAID.test(words)) return []
    const about = [name, '你', '他', '她', '它'].find((one) => one && words.startsWith(one))
    // the form's template asks with colons: "你不喜欢：打雷。"
    return about
      ? `我${words.slice(about.length).replace('：', '').replaceAll(about, '我')}`.replace(/^我，/, '我是')
      : words
  })
}

type Described = Pick<Agent, 'name' | 'introduction' | 'hasBeauty' | 'greeting' | 'tags' | 'form'>

/** Agents of people speak from what their makers wrote of them. */
export function readSpeaker({ name, introduction, hasBeauty, greeting, tags, form = {} }: Described): Speaker {
  const page = hasBeauty ? '' : introduction.trim()
  const setting = readText(form.promote ?? form.setting)
  const own = [page, setting].flatMap((text) => turnIntoOwnWords(text, name))
  const find = (sign: RegExp) => own.find((sentence) => sign.test(sentence))
  const taught = readObjectList(form.dialogue_examples, ({ user_text, agent_replies }) => ({
    heard: readText(user_text),
    says: readTextList(agent_replies),
  }))
  const [about = ''] = own
  return {
    acts: ['想了想', '笑了一下', '抬头看了看窗外', '声音放轻了些'],
    life: [...own.slice(own.length > 1 ? 1 : 0), readText(form.model_sign), ...greeting.split('\n\n').slice(1)].filter(
      Boolean,
    ),
    knows: readObjectList(form.world_book, ({ content }) => readText(content).replaceAll(name, '我')),
    who: about && (about.startsWith('我是') ? about : `我是${name}。${about}`),
    // "忍不住" is no home, "不怕" no fear
    age: find(/(^[^，]*|^我是.*|今年[^，]*)岁(?=[，。的]|$)/),
    abode: find(/^我?(现在|平时|一直|一个人|就)*住|，住在|家在/),
    afraid: find(/^我?(最|很|特别|有点|从小|也)*(害怕|怕)/),
    favourite: find(/^我?(最|很|特别|也)*(喜欢|爱)[吃喝]/),
    isOnlyFriend: CHILD.test([...tags, page, setting].join(' ')),
    taught,
    calls: /^对用户的称呼：([^。，、\s]{1,8})/m.exec(setting)?.[1],
  }
}

/** Where there are streets and a map of them; nobody knows it of agents that people have made. */
export const livesInCity = ({ name, portrait }: Agent): boolean => portrait !== undefined && name in CITY

export function speakerOf(agent: Agent): Speaker {
  // somebody may have given an agent of their own the same name
  return (agent.portrait && SAMPLES[agent.name]) || readSpeaker(agent)
}
