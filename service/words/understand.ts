import type { Occasion } from './answers'
import { openExamples } from './closest'
import { HEARD } from './heard'
import { isQuestion, readName, swapSides } from './sentences'

/** What words are about: an occasion, or a question that something known answers, as the agent says it. */
export type Meaning = { readonly occasion: Occasion } | { readonly fact: string; readonly isTold: boolean }

interface Found {
  readonly meaning: Meaning
  /** Up to 1, for an example itself. */
  readonly likeness: number
}

export interface Knowledge {
  /** What the person has told, and what the two have done together, in the person's words; the newest last. */
  readonly told: readonly string[]
  /** Of the agent and its world, in its own words. */
  readonly known: readonly string[]
}

const { rank, cover } = openExamples(
  (Object.keys(HEARD) as (keyof typeof HEARD)[]).flatMap((occasion) =>
    HEARD[occasion].split(' ').map((text) => ({ text, occasion })),
  ),
)
/** What is less like every example is a mere statement or question. */
const LIKE = 0.38
/** From here on parts of a message count. */
const CLEARLY_LIKE = 0.47
/** This is the very same in almost the same words. */
const VERY_LIKE = 0.8
/** To "你喜欢猫吗" an agent may have something better to say than "喜欢". */
const VAGUE: readonly Occasion[] = ['taste', 'skill']

/** Whom words are about: "我", "你", "们" for both together, some of these or none. */
function sidesOf(words: string): string {
  const asked = words.replace(/你.{0,2}(记得|知道)/g, '').replaceAll('我们', '们')
  return [...new Set(asked.match(/[我你们]/g))].join('')
}

/** "我的猫叫什么名字" is no "你叫什么名字", "你喜欢猫吗" no "你喜欢我吗", and "我喜欢下雨" no "我喜欢你". */
function isOfSame(words: string, example: string): boolean {
  const [own, known] = [sidesOf(words), sidesOf(example)]
  if (!isQuestion(words)) return !isQuestion(example) && (own.includes('你') || !known.includes('你'))
  return own === '我' ? known !== '你' : own === '你' ? !/[我们]/.test(known) : true
}

function findOccasion(words: string) {
  const found = rank(words).find(({ example }) => isOfSame(words, example.text))
  return found && found.likeness >= LIKE
    ? { meaning: { occasion: found.example.occasion }, likeness: found.likeness }
    : undefined
}

export const readOccasion = (words: string): Occasion | undefined => findOccasion(words)?.meaning.occasion

/** With the sign of a question. Whoever writes a whole page is answered to its end. */
export const clausesOf = (words: string): readonly string[] =>
  (words.match(/[^，。！？…,.!?~～\s]+[?？]?/g) ?? []).slice(-12)

/** What stands in a question and not in its answer. */
const ASKING = /你?(还|都)?(记得|知道)|什么|啥|哪[里儿天个]?|谁|几|多[少大久]|怎么|来着|名字|[吗呢？?]/g
/** Where less of a question stands, it isn't answered: silence is better than nonsense. */
const SURE = 0.31

/** Of the sentences that somebody knows, the newest last, the one that answers a question best. Both mean the same by "我". */
export function recall(question: string, known: readonly string[]) {
  const asked = question.replace(ASKING, '')
  const found = known.map((sentence) => ({ sentence, share: cover(asked, sentence) }))
  const best = Math.max(SURE, ...found.map(({ share }) => share))
  return found.findLast(({ share }) => share >= best)
}

function findMeaning(words: string, { told, known }: Knowledge): Found | undefined {
  if (readName(words)) return { meaning: { occasion: 'name' }, likeness: CLEARLY_LIKE }
  const found = findOccasion(words)
  const isVague = !found || VAGUE.includes(found.meaning.occasion)
  if (!isQuestion(words) || (!isVague && found.likeness >= VERY_LIKE)) return found
  const sides = sidesOf(words)
  const least = isVague || sides === '我' || sides === '们' ? 0 : found.likeness
  // "豆豆几岁了" asks for somebody who was told of, and not for the agent
  const memory = sides === '你' ? undefined : recall(words, told)
  if (memory && memory.share > least)
    return { meaning: { fact: swapSides(memory.sentence), isTold: true }, likeness: 1 }
  const own = sides === '我' ? undefined : recall(swapSides(words), known)
  return own && own.share > least ? { meaning: { fact: own.sentence, isTold: false }, likeness: LIKE } : found
}

/**
 * What a message is about as a whole, or up to two of its parts where these are as clear: "晚上好！你今年多大？" Nothing: it is
 * like nothing that is known.
 */
export function understand(words: string, knowledge: Knowledge): Meaning[] {
  const whole = findMeaning(words, knowledge)
  // a nod before something else says nothing
  const parts = clausesOf(words).filter((clause) => readOccasion(clause) !== 'nod')
  const clear = parts
    .flatMap((clause) => findMeaning(clause, knowledge) ?? [])
    .filter(({ likeness }) => likeness >= Math.max(whole?.likeness ?? 0, CLEARLY_LIKE))
  const found = clear.length > 0 ? clear : whole ? [whole] : []
  const different = [
    ...new Map(found.map((one) => ['fact' in one.meaning ? one.meaning.fact : one.meaning.occasion, one])).values(),
  ]
  // of many the last ones: whoever says goodbye does it at the end
  const ranked = different.toReversed().sort((one, other) => other.likeness - one.likeness)
  return different.filter((one) => ranked.indexOf(one) < 2).map(({ meaning }) => meaning)
}
