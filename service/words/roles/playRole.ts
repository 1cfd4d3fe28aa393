import { PLAIN } from '../answers'
import { asksAgent, type Occasion, readOccasion } from '../occasions'
import { joinAnswers, partsOf } from '../parts'
import { ROMANCE } from '../readWords'
import { chooseFresh } from '../scenes'
import { sentencesOf } from '../sentences'
import { speak } from '../speak'
import { findAnswers } from './findAnswers'
import { ANSWERS, ASIDE, ASKS, BESIDE, GESTURES, LINES, MEANT, ORDERED, PROPOSED } from './lines'
import { type Described, type Role, readOwnPart } from './readRole'

/** What else there is to know in a story: of its place, of the others, of what happens. */
export interface Surroundings {
  readonly texts: readonly string[]
  readonly chapters: readonly { readonly title: string; readonly goal: string; readonly isDone?: boolean }[]
  readonly others: readonly Pick<Described, 'name' | 'introduction'>[]
  /** How the player is called. */
  readonly player: string
}

interface Turn {
  readonly heard: string
  readonly said: readonly string[]
  readonly seed: string
  /** Somebody else has already answered. */
  readonly isAside?: boolean
}

/** Goals are written for the narrator: "玩家发现车票是二十年前的，裴叙承认自己来过这里". */
const readGoal = (goal: string, name: string): string[] =>
  goal.split(/[，。；！\n]/).flatMap((clause) => {
    const [, found] = /^让?玩家.{0,4}?(?:发现|知道|得知|明白|意识到)了?(.+)/.exec(clause) ?? []
    const [, aim] = /^让?玩家(?:要|得|需要|会)?(.+)/.exec(clause) ?? []
    const [, confessed] = clause.startsWith(name) ? (/(?:承认|说出|坦白|告诉玩家)(.+)/.exec(clause) ?? []) : []
    if (confessed) return `${confessed.replace(/^自己/, '我').replaceAll('玩家', '你')}。`
    return found ? `${found.replaceAll(name, '我')}。` : aim ? `你得先${aim.replaceAll(name, '我')}。` : []
  })

/** Of whoever speaks, or of what is to be done now. */
const OF_US = /^(?:我|你得先)/
/** What only the narrator is to know, or how to tell it, and what the player does. */
const NOT_SAID = /^[“「]?你|玩家|真相|秘密|其实|不知道|不要|不能|必须|禁止/

/** "（打开箱子）里面是什么？" asks about what was opened. */
const OPENED = /（[^（）]*开了?([^（），]+)）(?=里面)/

const ORDERS = /^(?:那|先|再|请)*(?:我[要点]|(?:给我|我)?[来上])(?:[一两二三四五几][碗份杯盘壶瓶]|[碗份杯壶瓶])/

const WAITS = /没有(?:回答|出声|说话|动)|剧情继续/

/** To these nobody answers with what they are or like. */
const TO_EACH_OTHER: readonly Occasion[] = [
  'human',
  'ownName',
  'hello',
  'hug',
  'thanks',
  'sorry',
  'opinion',
  'atFault',
  'judged',
  'loved',
  'howMuch',
  'promise',
  'pretty',
]

/** What somebody of a story answers: first what its author has written, then what anybody would say. */
function answerAs({ speaker, name, own }: Role, around: Surroundings, { heard, said, seed, isAside }: Turn): string {
  const words = heard
    .replace(OPENED, '$1')
    .replace(/（[^（）]*）/g, '')
    .trim()
  // nobody is told to do what they have done, or only because they have said a word of it
  const isAim = (text: string) => text.startsWith('你得先')
  const goals = around.chapters.flatMap(({ goal, isDone }) =>
    readGoal(goal, name).filter((text) => !isAim(text) || (!isDone && asksAgent(words))),
  )
  const [confessed, found] = [goals.filter((text) => OF_US.test(text)), goals.filter((text) => !OF_US.test(text))]
  const tales = around.texts.flatMap(sentencesOf).filter((text) => !NOT_SAID.test(text.trim()))
  const lived = tales.flatMap((text) => readOwnPart(text, name))
  const texts = tales.filter((text) => !text.includes(name))
  const isFresh = (text: string) => !said.some((line) => line.includes(text))
  const tellAgain = (text: string) => (isFresh(text) ? text : `跟你说过的。${text}`)

  const chat = (text?: string) =>
    speak({
      speaker: { ...speaker, asks: ASKS },
      self: name,
      name: around.player,
      closeness: 'friend',
      said,
      seed,
      heard: text,
    }).replaceAll('玩家', '你')

  function recallWritten(text: string): string | undefined {
    const isAsked = words !== '' && asksAgent(text)
    const other = around.others.find((one) => one.name !== name && one.introduction && text.includes(one.name))
    if (other && isAsked && findAnswers(text, own, [], true).length === 0)
      return tellAgain(`${other.name}？${other.introduction}`)
    // whoever only tells something hears of the very same, not of anything like it
    const answers = findAnswers(text, [...own, ...lived, ...confessed], isAsked ? [...found, ...texts] : [], !isAsked)
    const fresh = answers.find(isFresh)
    if (fresh || !isAsked) return fresh
    const told = answers.find((one) => own.includes(one) || lived.includes(one))
    return told ? tellAgain(told) : answers.find((one) => goals.includes(one))
  }
  function answer(text: string): string {
    const { occasion } = readOccasion(text)
    if (occasion === 'proposes' && !speaker.isOnlyFriend) return chooseFresh(PROPOSED, seed, said)
    if (ORDERS.test(text)) return chooseFresh(ORDERED, seed, said)
    if (/什么意思/.test(text)) return chooseFresh(MEANT, seed, said)
    const isPlain = TO_EACH_OTHER.includes(occasion) || (speaker.isOnlyFriend && ROMANCE.includes(occasion))
    return (isPlain ? undefined : recallWritten(text)) ?? chat(text)
  }
  // whoever waits for the other one to speak hears something new
  if (!words) return recallWritten(heard) ?? (WAITS.test(heard) ? chat() : chooseFresh(BESIDE, seed, said))
  if (isAside && asksAgent(words)) return chooseFresh(ASIDE, seed, said)
  // "阿橙，你会做什么菜？" doesn't ask about 阿橙
  const called = /^([^，,。！？!?]{2,6})[，,](?=.)/.exec(words)?.[1]
  const isCalled = called && (name.includes(called) || own.some((text) => text.includes(called)))
  return joinAnswers(partsOf(isCalled ? words.slice(called.length + 1) : words).texts.map(answer))
}

/** The words for whoever plays a part that others have written to its end. */
const playOn = ({ heard, seed, said }: Turn): string => chooseFresh(/[?？]/.test(heard) ? ANSWERS : LINES, seed, said)

/** In a story, too, whoever is in danger hears something else than the next line. */
export const answerDanger = (heard: string): string | undefined =>
  readOccasion(heard).occasion === 'crisis' ? PLAIN.crisis[0] : undefined

export function playRole(turn: Turn, role?: Role, around?: Surroundings): string {
  const plain = answerDanger(turn.heard)
  if (plain) return plain
  const gesture = chooseFresh(GESTURES, turn.seed, turn.said.slice(-4))
  return `（${gesture}）${role && around ? answerAs(role, around, turn) : playOn(turn)}`
}
