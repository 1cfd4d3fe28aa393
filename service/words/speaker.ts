import { readObjectList, readText, readTextList } from '@/core/json'
import type { Agent } from '../world/records'
import type { Answers } from './answers'
import { sentencesOf } from './sentences'
import { CITY } from './speakers/city'
import { FAR_AWAY } from './speakers/farAway'
import { OLD_TIMES } from './speakers/oldTimes'

/** How an agent speaks. Its own answers come before those in `answers.ts`. */
export interface Speaker extends Answers {
  /** Gestures while the agent speaks. They must fit every place, even if the user is far away. */
  readonly acts: readonly string[]
  /** What the agent tells about its own life, but never about what it has done with the user. */
  readonly life: readonly string[]
  /** What the agent only tells when it is asked. */
  readonly knows?: readonly string[]
  /** The author's answers to certain messages. */
  readonly taught?: readonly { readonly heard: string; readonly says: readonly string[] }[]
  /** The agent can't become the user's partner, for example because it is a child. */
  readonly isOnlyFriend?: boolean
  /** How the agent calls users whose name it doesn't know. */
  readonly calls?: string
}

/** By the agent's name. */
export type Speakers = Readonly<Record<string, Speaker>>

const SAMPLES: Speakers = { ...CITY, ...OLD_TIMES, ...FAR_AWAY }

/** Matches descriptions of children, but not "七岁开始学琴". */
const CHILD =
  /小学生|初中生?|高中生?|中学生|未成年|幼儿园|(^|[，。、；：\s]|今年|才|只有|刚满?)(\d|1[0-7]|十?[一二三四五六七]|[八九十])岁(?=[，。、；\s的]|$)/m

/** Matches instructions for the language model, and gaps in the template that the author hasn't filled. */
const NOT_SAID = /不要|不能|必须|禁止|回复|回答|用户|扮演|输出|字数|语气|对话|\[/

/** Turns the sentences of a description into the agent's own words: "她怕黑。" becomes "我怕黑。" */
function turnIntoOwnWords(text: string, name: string): string[] {
  return sentencesOf(text).flatMap((sentence) => {
    const words = sentence.trim()
    if (words.length > 50 || NOT_SAID.test(words)) return []
    const about = [name, '你', '他', '她', '它'].find((one) => one && words.startsWith(one))
    // the template for descriptions has colons: "你不喜欢：打雷。"
    return about
      ? `我${words.slice(about.length).replace('：', '').replaceAll(about, '我')}`.replace(/^我，/, '我是')
      : words
  })
}

type Described = Pick<Agent, 'name' | 'introduction' | 'hasBeauty' | 'greeting' | 'tags' | 'form'>

/** Makes an agent's words from what its author has written. */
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
    // these match from the start, because "忍不住" isn't about a home and "不怕" isn't a fear
    age: find(/(^[^，]*|^我是.*|今年[^，]*)岁(?=[，。的]|$)/),
    abode: find(/^我?(现在|平时|一直|一个人|就)*住|，住在|家在/),
    afraid: find(/^我?(最|很|特别|有点|从小|也)*(害怕|怕)/),
    favourite: find(/^我?(最|很|特别|也)*(喜欢|爱)[吃喝]/),
    isOnlyFriend: CHILD.test([...tags, page, setting].join(' ')),
    taught,
    calls: /^对用户的称呼：([^。，、\s]{1,8})/m.exec(setting)?.[1],
  }
}

/** Whether the agent lives in the city with the map. This is only known of sample agents. */
export const livesInCity = ({ name, portrait }: Agent): boolean => portrait !== undefined && name in CITY

export function speakerOf(agent: Agent): Speaker {
  // users' agents may have the same name, but only sample agents have a portrait
  return (agent.portrait && SAMPLES[agent.name]) || readSpeaker(agent)
}
