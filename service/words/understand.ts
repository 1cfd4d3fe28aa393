import type { Occasion } from './answers'
import { openExamples } from './closest'
import { HEARD } from './heard'
import { isQuestion, readName, swapSides } from './sentences'

/** What a message is about: a topic, or a question that a known fact answers. `isTold` marks facts from the user. */
export type Meaning = { readonly occasion: Occasion } | { readonly fact: string; readonly isTold: boolean }

interface Found {
  readonly meaning: Meaning
  /** The similarity to an example, up to 1. */
  readonly likeness: number
}

export interface Knowledge {
  /** What the user has told, and what the two have done together, in the user's words. The newest is last. */
  readonly told: readonly string[]
  /** Facts about the agent and its world, in the agent's words. */
  readonly known: readonly string[]
}

const { rank, cover } = openExamples(
  (Object.keys(HEARD) as (keyof typeof HEARD)[]).flatMap((occasion) =>
    HEARD[occasion].split(' ').map((text) => ({ text, occasion })),
  ),
)
/** Messages that are less similar to all examples have no topic. */
const LIKE = 0.38
/** The least similarity for a part of a message to count by itself. */
const CLEARLY_LIKE = 0.47
/** The message is almost identical to the example, so no fact is a better answer. */
const VERY_LIKE = 0.8
/** Topics with vague answers. To "你喜欢猫吗", a known fact may be a better answer than "喜欢". */
const VAGUE: readonly Occasion[] = ['taste', 'skill']

/** Whom a message is about: "我", "你", "们" for both together, several of these, or none. */
function sidesOf(words: string): string {
  const asked = words.replace(/你.{0,2}(记得|知道)/g, '').replaceAll('我们', '们')
  return [...new Set(asked.match(/[我你们]/g))].join('')
}

/**
 * Whether a message and an example are about the same person. "我的猫叫什么名字" doesn't mean "你叫什么名字", "你喜欢猫吗" doesn't mean
 * "你喜欢我吗", and "我喜欢下雨" doesn't mean "我喜欢你".
 */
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

/** Splits a message into clauses, which keep their question marks. Only the end of a long message counts. */
export const clausesOf = (words: string): readonly string[] =>
  (words.match(/[^，。！？…,.!?~～\s]+[?？]?/g) ?? []).slice(-12)

/** Words that a question contains but its answer doesn't. */
const ASKING = /你?(还|都)?(记得|知道)|什么|啥|哪[里儿天个]?|谁|几|多[少大久]|怎么|来着|名字|[吗呢？?]/g
/** The least part of a question that a sentence must contain to be its answer. No answer is better than nonsense. */
const SURE = 0.31

/** Returns the known sentence that answers a question best. "我" must mean the same person in both. */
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
  // what the user has told may answer "豆豆几岁了", but not a question about the agent
  const memory = sides === '你' ? undefined : recall(words, told)
  if (memory && memory.share > least)
    return { meaning: { fact: swapSides(memory.sentence), isTold: true }, likeness: 1 }
  const own = sides === '我' ? undefined : recall(swapSides(words), known)
  return own && own.share > least ? { meaning: { fact: own.sentence, isTold: false }, likeness: LIKE } : found
}

/**
 * Returns what a message is about: the whole, or up to two parts that are at least as clear, as in "晚上好！你今年多大？". The
 * list is empty if the message isn't understood.
 */
export function understand(words: string, knowledge: Knowledge): Meaning[] {
  const whole = findMeaning(words, knowledge)
  // "嗯" before something else means nothing
  const parts = clausesOf(words).filter((clause) => readOccasion(clause) !== 'nod')
  const clear = parts
    .flatMap((clause) => findMeaning(clause, knowledge) ?? [])
    .filter(({ likeness }) => likeness >= Math.max(whole?.likeness ?? 0, CLEARLY_LIKE))
  const found = clear.length > 0 ? clear : whole ? [whole] : []
  const different = [
    ...new Map(found.map((one) => ['fact' in one.meaning ? one.meaning.fact : one.meaning.occasion, one])).values(),
  ]
  // prefer the last parts, because people say goodbye at the end
  const ranked = different.toReversed().sort((one, other) => other.likeness - one.likeness)
  return different.filter((one) => ranked.indexOf(one) < 2).map(({ meaning }) => meaning)
}
