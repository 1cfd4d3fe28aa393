import { type Chance, chanceOf } from '../world/chance'
import { ANSWERS, type Answers, type Closeness, type Occasion } from './answers'
import { answerGrave, isRomance } from './grave'
import { ABOUT_LIFE } from './heard'
import { dropActs, isQuestion, plain, readName, swapSides } from './sentences'
import type { Speaker } from './speaker'
import { clausesOf, type Meaning, recall, understand } from './understand'

/**
 * The kind of text: a message ("line"), a reply with gestures ("scene"), several paragraphs ("long"), a comment on a
 * post ("comment"), a remark in a game ("game"), or the agent's private notes ("page").
 */
export type Form = 'line' | 'scene' | 'long' | 'comment' | 'game' | 'page'

/** What an agent knows when it speaks. */
export interface Moment {
  readonly speaker: Speaker
  /** The agent's name, and the name by which it calls the user. */
  readonly self: string
  readonly name: string
  readonly closeness: Closeness
  /** What the user has told the agent, and what they have done together, in the user's words. The newest is last. */
  readonly told?: readonly string[]
  /** The message to answer. If it is missing, the agent speaks on its own. */
  readonly heard?: string
  /** What the agent reacts to if there is no message, such as a poke. */
  readonly occasion?: Occasion
  /** The latest messages of agents in this conversation, the newest last. */
  readonly said: readonly string[]
  /** With another seed, the same moment gets other words. */
  readonly seed: string
  /** The agent rewords its latest answer, so it doesn't say that it is asked the same again. */
  readonly isReworded?: boolean
}

/** An agent doesn't repeat any of its last lines, up to this number, while it has something else to say. */
const MEMORY = 24
/** The same for gestures. */
const ACT_MEMORY = 5

/** Questions that have only one true answer, which the agent repeats if it is asked again. */
const FACTS: readonly string[] = [...Object.keys(ABOUT_LIFE), 'clock', 'howLong', 'appointed']

/** Topics that an agent with `isOnlyFriend` answers with friendship. */
const ROMANCE = 'love loved us proposes breaksUp jealous married hug darling'.split(' ')

const SAID_BEFORE = ['跟你说过的。', '还是那句。', '又问一遍？']
/** Other versions of an answer begin with one of these if the agent has nothing else to say. */
const REWORDED = ['嗯……', '我想想。', '说实话，', '这么说吧，']
const REMEMBERS = ['记得，', '你说过，', '我没忘：']
/**
 * How much a story of the agent must have in common with a message. Users who tell something sad don't want to hear a
 * story that only shares a word with it.
 */
const MUCH = 0.45
/**
 * The agent's own story begins with one of these: with `ALIKE` if it is similar to the user's message, else with
 * `BESIDES`.
 */
const ALIKE = ['说到这个，', '巧了，', '你一说我就想起来，']
const BESIDES = ['这样啊。对了，', '嗯，听着呢。说起来，', '我明白。我这边呢，']

/** Chooses a text that hasn't been said yet. If all have been said, chooses the one that was said longest ago. */
export function chooseFresh(texts: readonly string[], { pick }: Chance, said: readonly string[]): string {
  const lastTime = (text: string) => said.findLastIndex((line) => line.includes(dropActs(text)))
  const oldest = Math.min(...texts.map(lastTime))
  return pick(texts.filter((text) => lastTime(text) === oldest)) ?? ''
}

const startWith = (starts: readonly string[], text: string) => starts.map((start) => start + text)

const listOf = (texts: string | readonly string[] = []): readonly string[] =>
  typeof texts === 'string' ? [texts].filter(Boolean) : texts

/** Turns "我刚搬到杭州" into "你刚搬到杭州？". Returns an empty text for long messages and those about the agent. */
function takeUp(heard: string): string {
  const last = (clausesOf(heard).at(-1) ?? '').replace(/哈哈+$/, '')
  return last.length >= 4 && last.length <= 10 && !/你|^[那好也]/.test(last) ? `${swapSides(last)}？` : ''
}

const dropSigns = (text: string) => text.replace(/[\s\p{P}]/gu, '')

/** Returns what the agent says. The same moment always gives the same words. */
export function speak(moment: Moment, form: Form = 'line'): string {
  const { speaker, self, closeness, told = [] } = moment
  const heard = plain(moment.heard ?? '')
  const grave = heard && answerGrave(heard, self)
  if (grave) return grave
  const chance = chanceOf(`${self} ${moment.seed} ${heard} says`)
  const said = moment.said.slice(-MEMORY).map(dropActs)
  const name = readName(heard) ?? moment.name
  const isFresh = (text: string) => !said.some((line) => line.includes(dropActs(text)))

  function choose(texts: readonly string[]): string {
    const filled = texts.map((text) => text.replaceAll('{name}', name).replaceAll('{self}', self))
    const fresh = chooseFresh(filled, chance, said)
    const isRepeated = moment.isReworded && fresh && !isFresh(fresh)
    const text = isRepeated ? chooseFresh(startWith(REWORDED, fresh), chance, said) : fresh
    said.push(dropActs(text))
    return text
  }
  const chooseStart = (starts: readonly string[], text: string) => choose(startWith(starts, text))
  const sayFact = (fact: string) =>
    isFresh(fact) || moment.isReworded ? choose([fact]) : chooseStart(SAID_BEFORE, fact)

  /** Prefers answers that only partners get, then the agent's own, then those of all agents. */
  function answer(on: Occasion): string {
    const own = listOf(speaker[on])
    const [fact] = own
    if (fact && FACTS.includes(on)) return sayFact(fact)
    if (speaker.isOnlyFriend && ROMANCE.includes(on)) return answer('onlyFriend')
    const all: Answers = ANSWERS
    const close = listOf(all[`${on}:${closeness}`])
    const others = close.length > 0 ? close : listOf(all[on])
    const pools = closeness === 'partner' && close.length > 0 ? [close, own] : [own, others]
    return choose(pools.find((pool) => pool.some(isFresh)) ?? pools.flat())
  }
  const tell = () => choose(speaker.life)
  const begin = () => (speaker.life.some(isFresh) && chance.between(0, 1) < 0.6 ? tell() : answer('asks'))

  function answerTo(meaning: Meaning): string {
    if ('fact' in meaning) return meaning.isTold ? chooseStart(REMEMBERS, meaning.fact) : sayFact(meaning.fact)
    if (meaning.occasion === 'nod') return begin()
    return answer(meaning.occasion) + (meaning.occasion === 'tells' ? tell() : '')
  }
  /** Answers a message that isn't understood: the agent tells something similar, or shows that it listens. */
  function listen(words: string): string {
    if (form === 'comment') return answer('comment')
    if (form === 'game') return answer('plays')
    if (isQuestion(words)) return answer('question')
    const alike = recall(words.replace(/我|今天/g, ''), speaker.life)
    if (alike && alike.share > MUCH && isFresh(alike.sentence)) return chooseStart(ALIKE, alike.sentence)
    // don't ask two questions in a row, or the user would feel questioned
    if (!said.at(-1)?.endsWith('？')) return takeUp(words) + answer('statement')
    return speaker.life.some(isFresh) && chance.between(0, 1) < 0.4 ? choose(BESIDES) + tell() : answer('listens')
  }
  function reply(words: string): string {
    if (speaker.isOnlyFriend && isRomance(words)) return answer('onlyFriend')
    const taught = speaker.taught?.find((one) => dropSigns(one.heard) === dropSigns(words))
    if (taught) return choose(taught.says)
    const facts = (Object.keys(ABOUT_LIFE) as (keyof typeof ABOUT_LIFE)[]).flatMap((on) => listOf(speaker[on]))
    const meanings = understand(words, { told, known: [...speaker.life, ...facts, ...(speaker.knows ?? [])] })
    return meanings.length > 0 ? meanings.map(answerTo).join('') : listen(words)
  }

  if (form === 'page') return [tell(), tell(), tell()].join('')
  const words = moment.occasion ? answer(moment.occasion) : heard ? reply(heard) : begin()
  if (form !== 'scene' && form !== 'long') return words
  const acts = speaker.acts.filter((act) => !moment.said.slice(-ACT_MEMORY).some((line) => line.includes(act)))
  const opening = acts.length > 0 && chance.between(0, 1) < 0.65 ? `（${chance.pick(acts)}）${words}` : words
  return form === 'long' ? [opening, tell(), tell(), answer('asks')].join('\n\n') : opening
}
