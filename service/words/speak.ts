import { type Chance, chanceOf } from '../world/chance'
import { ANSWERS, type Answers, type Closeness, type Occasion } from './answers'
import { answerGrave, isRomance } from './grave'
import { ABOUT_LIFE } from './heard'
import { dropActs, isQuestion, plain, readName, swapSides } from './sentences'
import type { Speaker } from './speaker'
import { clausesOf, type Meaning, recall, understand } from './understand'

/**
 * How much is said: one thing ("line", for messages), what is done while it is said, too ("scene", face to face),
 * several paragraphs ("long"), a word under somebody's post ("comment") or at a game ("game"), and what it
 * writes about itself, to nobody ("page").
 */
export type Form = 'line' | 'scene' | 'long' | 'comment' | 'game' | 'page'

/** What an agent knows when it opens its mouth. */
export interface Moment {
  readonly speaker: Speaker
  /** The agent's name, and what it calls the person. */
  readonly self: string
  readonly name: string
  readonly closeness: Closeness
  /** What the person has told it, and what the two have done together, in the person's words; the newest last. */
  readonly told?: readonly string[]
  /** What it answers; nothing: it speaks of its own accord. */
  readonly heard?: string
  /** What it answers where there are no words, as for a poke. */
  readonly occasion?: Occasion
  /** What agents said here lately. */
  readonly said: readonly string[]
  /** The same moment with another seed is put in other words. */
  readonly seed: string
}

/** So many lines pass before anybody says the same again, as long as there is anything else. */
const MEMORY = 24
/** So many pass before a gesture comes back. */
const ACT_MEMORY = 5

/** To these children, and whoever else is nobody's lover, only speak of friendship. */
const ROMANCE = 'love loved us proposes breaksUp jealous married hug darling'.split(' ')

const SAID_BEFORE = ['跟你说过的。', '还是那句。', '又问一遍？']
const REMEMBERS = ['记得，', '你说过，', '我没忘：']
/** Whoever tells something sad doesn't want to hear of anything that has only a word in common with it. */
const MUCH = 0.45
/** Before something of its own that is like what was said, or else is not. */
const ALIKE = ['说到这个，', '巧了，', '你一说我就想起来，']
const BESIDES = ['这样啊。对了，', '嗯，听着呢。说起来，', '我明白。我这边呢，']

/** One that hasn't been said yet; when all have been, the one that was said longest ago. */
export function chooseFresh(texts: readonly string[], { pick }: Chance, said: readonly string[]): string {
  const lastTime = (text: string) => said.findLastIndex((line) => line.includes(dropActs(text)))
  const oldest = Math.min(...texts.map(lastTime))
  return pick(texts.filter((text) => lastTime(text) === oldest)) ?? ''
}

const listOf = (texts: string | readonly string[] = []): readonly string[] =>
  typeof texts === 'string' ? [texts].filter(Boolean) : texts

/** "我刚搬到杭州" is taken up as "你刚搬到杭州？"; what is long, or about the agent, isn't said again. */
function takeUp(heard: string): string {
  const last = (clausesOf(heard).at(-1) ?? '').replace(/哈哈+$/, '')
  return last.length >= 4 && last.length <= 10 && !/你|^[那好也]/.test(last) ? `${swapSides(last)}？` : ''
}

const dropSigns = (text: string) => text.replace(/[\s\p{P}]/gu, '')

/** What somebody says in this moment. The same moment always gives the same words. */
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
    const text = chooseFresh(filled, chance, said)
    said.push(dropActs(text))
    return text
  }
  const chooseStart = (starts: readonly string[], text: string) => choose(starts.map((start) => start + text))
  const sayFact = (fact: string) => (isFresh(fact) ? choose([fact]) : chooseStart(SAID_BEFORE, fact))

  /** What only a partner hears comes first, then the agent's own words, then those of all. */
  function answer(on: Occasion): string {
    const own = listOf(speaker[on])
    const [fact] = own
    if (fact && on in ABOUT_LIFE) return sayFact(fact)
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
  /** To what is like nothing known: the agent has something like it to tell, or shows that it listens. */
  function listen(words: string): string {
    if (form === 'comment') return answer('comment')
    if (form === 'game') return answer('plays')
    if (isQuestion(words)) return answer('question')
    const alike = recall(words.replace(/我|今天/g, ''), speaker.life)
    if (alike && alike.share > MUCH && isFresh(alike.sentence)) return chooseStart(ALIKE, alike.sentence)
    // whoever is only asked on and on feels questioned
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
