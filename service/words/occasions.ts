import type { GameEnd } from './between'
import { isQuestion } from './questions'
import { ANY_QUESTION, ASKED, ASKED_BACK } from './signs/asked'
import { SAID, WANTED } from './signs/said'
import { MOODS, SUBJECTS } from './signs/told'

/** What somebody's words are about, as far as an answer needs to know it. */
export type Occasion =
  | keyof typeof SAID
  | keyof typeof ASKED
  | keyof typeof ASKED_BACK
  | keyof typeof ANY_QUESTION
  | keyof typeof WANTED
  | keyof typeof MOODS
  | keyof typeof SUBJECTS
  | keyof typeof LAST
  | Wordless
/** What comes without words, and what an agent says of its own accord. */
type Wordless =
  | 'question'
  | 'paid'
  | 'sinceWhen'
  | 'statement'
  | 'listens'
  | 'morning'
  | 'asks'
  | 'asksOn'
  | 'comment'
  | 'poke'
  | 'coins'
  | 'sticker'
  | 'meets'
  | 'parts'
  | 'strolls'
  | 'joins'
  | 'befriended'
  | 'plays'
  | 'accepts'
  | 'declines'
  | 'wins'
  | 'loses'
  | 'draws'
  | 'isLeft'
  | 'pays'
  | 'sells'
  | 'saves'
  | 'confides'
  | 'hugged'
  | 'kissed'
  | 'patted'
  | 'led'
  | 'cuddled'
  | 'parted'
  | 'agrees'
  | 'returns'
  | 'hesitates'
  | 'onlyFriend'
  | 'fragment'
  | 'recallsSoftly'
  | 'greets'
  | 'recalls'
  | 'partly'
  | 'untold'
  | 'unsaid'
  | 'quotes'
  | 'ungiven'
  | 'unplayed'
  | 'unmet'
  | 'appointed'
  | 'unshared'
  | 'unwritten'
  | 'gave'
  | 'petless'
  | 'petFares'
  | 'unspoken'
  | GameEnd

const NOD = /^([^\p{L}\p{N}]*|嗯+|哦+|噢|好(的|吧|啊|呀)?|行|是(的|啊)?|对(啊|的|呀)?|ok|不知道)[。，…～~.!\s]*$/iu
const HELLO =
  /^([你您]好[呀啊哦]?(?=[\s，。！？~～,!]|$)|嗨|哈喽|hello|hi\b|嘿|喂|[早午](上好|安)?[啊呀]?[。！～~\s]*$|中午好|下午好|晚上好|我来[了啦]|在吗|在不在|在么|有人(在)?吗|有人还醒着)|谁(还)?(在|醒着)|(?<!还)在吗[?？]?$|^你?还在吗|^(?![嗯对不是没])[^，。\s]{1,5}[，,]是我[呀啊啦]?[。！～~\s]*$/i

type Signs = Readonly<Record<string, RegExp>>
const LAST = { hello: HELLO, nod: NOD }
/**
 * The first that fits counts, so what weighs more comes first: somebody whose mother is ill isn't told to drink something
 * warm. What is asked and what is told have their own signs; whoever tells something is answered by how they are before
 * it is looked at what they tell of.
 */
const ORDER = {
  asked: [SAID, ASKED, WANTED, LAST, ANY_QUESTION],
  askedBack: [SAID, ASKED, WANTED, ASKED_BACK, LAST, ANY_QUESTION],
  told: [SAID, WANTED, MOODS, SUBJECTS, LAST],
} satisfies Record<string, readonly Signs[]>

/** "你吃饭了吗" wants to hear of the agent, "晚上吃什么好呢" doesn't. */
const ASKS_BACK =
  /你(?!在|说我|觉得我)[^，。！]{0,12}([?？]|[吗呢么][?？]?|[了过]没有?|(.)不\2)$|你(怎么|为什么)[^，。！]{0,10}$|(?:^|[，,])你(?!说|觉得|知道|猜)[^，。！我]{0,10}(?:什么|谁|哪|几|怎么)[^，。！]{0,4}$|天气(?:怎么样|如何)|^(?:今天|昨晚|最近)?有没有(?!人)|^(?:今天|现在|玩得)?(?:开心|高兴|累|困|饿|难过)[吗不]/

export interface Reading {
  readonly occasion: Occasion
  /** What it is about: how the person or something else is called, or a thing. */
  readonly word?: string
  /** It asks the agent for the same. */
  readonly isAsked: boolean
}

/** Those whose signs catch a word of it. */
const WORDED = [
  'name',
  'hasMet',
  'festival',
  'called',
  'thing',
  'likes',
  'fears',
  'feels',
  'prefers',
  'rather',
  'outingOn',
]

/** It wants an answer. */
export const asksAgent = (words: string): boolean => isQuestion(words) || /^.{0,6}(讲讲|说说|聊聊)/.test(words)

/** Whoever says this gets a plain answer, whatever is being played. */
export const isGrave = (words: string): boolean => SAID.crisis.test(words) || SAID.human.test(words)

/** How somebody wants to be called, if this says it. */
export function readName(words: string): string | undefined {
  const [, name, wish] = SAID.name.exec(words) ?? []
  return name ?? wish
}

/** "宝贝，早上好", "想你了宝宝": whom it is said to is no part of it. */
const CALLS =
  /^(?:老公|老婆|宝宝|宝贝|亲爱的)[，,\s]*(?=[^\s。！～~呀啊]{2})|(?<=[呀啊啦了吗～，,\s])(?:老公|老婆|宝宝|宝贝|亲爱的)[～~！!。]*$/g

export function readOccasion(words: string): Reading {
  const text = words.trim().replace(CALLS, '')
  const isAsked = ASKS_BACK.test(text)
  const kind = !isQuestion(text) ? 'told' : isAsked ? 'askedBack' : 'asked'
  for (const [occasion, sign] of ORDER[kind].flatMap((signs) => Object.entries<RegExp>(signs))) {
    const found = sign.exec(text)
    if (found)
      return {
        occasion: occasion as Occasion,
        word: WORDED.includes(occasion) ? (found[1] ?? found[2]) : undefined,
        isAsked,
      }
  }
  return { occasion: kind === 'told' ? 'statement' : 'question', isAsked }
}
