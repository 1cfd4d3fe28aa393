import { chanceOf } from '../world/chance'
import type { Agent } from '../world/records'
import { type Answers, type Closeness, type DayPart, PLAIN, TEMPERS } from './answers'
import { type Occasion, type Reading, readOccasion } from './occasions'
import { type Speaker, speakerOf } from './speaker'

/** What an agent knows when it opens its mouth. */
export interface Moment {
  readonly speaker: Speaker
  /** The agent's name, and what it calls the person. */
  readonly self: string
  readonly name: string
  readonly closeness: Closeness
  /** Of the day, in China. */
  readonly hour: number
  /** What it answers; nothing: it speaks of its own accord. */
  readonly heard?: string
  /** What it answers where there are no words, as for a poke. */
  readonly occasion?: Occasion
  /** What was said here by agents lately; none of it is said again. */
  readonly said: readonly string[]
  /** The same moment with another seed is put in other words. */
  readonly seed: string
}

/**
 * How much is said: one thing ("line", for messages), what is done while it is said, too ("scene", face to face),
 * several paragraphs ("long"), a word under somebody's post ("comment") or at a game ("game"), and what it
 * writes about itself, to nobody ("page").
 */
export type Form = 'line' | 'scene' | 'long' | 'comment' | 'game' | 'page'

/** So many lines pass before anybody may say the same again. */
export const MEMORY = 24
/** Gestures come back sooner. */
const ACT_MEMORY = 5

/** To these somebody may have something like it to tell. */
const COMPARABLE: readonly Occasion[] = ['statement', 'question', 'thing', 'weather', 'fair', 'food']
/** What both may have in mind: who speaks of a cat hears of a cat. */
const THINGS = /[猫狗鸟鱼海雨雪风花茶酒书琴歌星月灯梦面糖船车信画棋剑药伞冰云]/g
/** In these the same signs mean something else. */
const NO_THINGS =
  /[外里上下前后对当见方一]面|面[对前试]|星期|明星|相信|微信|信[号用息]|[个本上下]月|月底|花了|花钱|风格|歌词/g
const thingsIn = (text: string): readonly string[] => text.replace(NO_THINGS, '').match(THINGS) ?? []

const dropSigns = (text: string) => text.replace(/[\s，。！？、…~～,.!?]/g, '')

const partOf = (hour: number): DayPart =>
  hour < 5 || hour >= 23 ? 'late' : hour < 11 ? 'morning' : hour < 18 ? 'day' : 'evening'

const listOf = (found: string | readonly string[] | undefined): readonly string[] =>
  typeof found === 'string' ? [found] : (found ?? [])

/** Whoever wants no narration gets messages without it: they are the same all the same. */
const dropActs = (text: string) => text.replace(/（[^）]*）/g, '')

/** When everything has been said: what was said longest ago. */
const findOldest = (texts: readonly string[], said: readonly string[]): string | undefined => {
  const lastTime = (text: string) => said.findLastIndex((line) => line.includes(dropActs(text)))
  return [...texts].sort((one, other) => lastTime(one) - lastTime(other))[0]
}

/** What somebody says in this moment. The same moment always gives the same words. */
export function speak(moment: Moment, form: Form = 'line'): string {
  const { speaker, self, heard, closeness, hour, seed } = moment
  const { pick, between } = chanceOf(`${self} ${seed} ${heard ?? ''} says`)
  const said = moment.said.slice(-MEMORY).map(dropActs)
  const reading: Reading = moment.occasion
    ? { occasion: moment.occasion, isAsked: false }
    : heard === undefined
      ? { occasion: 'nod', isAsked: false }
      : readOccasion(heard)
  const name = (reading.occasion === 'name' && reading.word) || moment.name
  const fill = (text: string) =>
    text
      .replaceAll('{name}', name)
      .replaceAll('{self}', self)
      .replaceAll('{it}', reading.word ?? '')

  /** One that hasn't been said yet. */
  function choose(pool: readonly string[]): string | undefined {
    const fresh = pool.map(fill).filter((text) => !said.some((line) => line.includes(dropActs(text))))
    if (fresh.length === 0) return undefined
    const chosen = pick(fresh)
    said.push(dropActs(chosen))
    return chosen
  }
  const layers: readonly Answers[] = [speaker, TEMPERS[speaker.temper], PLAIN]
  const details = [closeness === 'partner' && closeness, reading.isAsked && 'asked'] as const
  /**
   * What only a partner hears, and what answers a question, comes before anybody's own words; these come before what all
   * of a temper say, and that before what everybody says.
   */
  function answer(occasion: Occasion): string | undefined {
    const pools = [
      ...details.flatMap((detail) => (detail ? layers.map((layer) => layer[`${occasion}:${detail}`]) : [])),
      ...layers.flatMap((layer) => [
        layer[`${occasion}:${closeness}`],
        layer[`${occasion}:${partOf(hour)}`],
        layer[occasion],
      ]),
    ]
    for (const pool of pools) {
      const text = choose(listOf(pool))
      if (text) return text
    }
    return undefined
  }
  const things = thingsIn(heard ?? '')
  const tell = () => choose(speaker.life)
  const ask = () => answer('asks')
  /** Something new, of oneself or of the other one. */
  const begin = () => (between(0, 1) < 0.6 ? (tell() ?? ask()) : (ask() ?? tell()))

  function respond(): string | undefined {
    const { occasion } = reading
    // whatever was said before: here nothing else will do
    if (occasion === 'crisis' || occasion === 'human')
      return answer(occasion) ?? findOldest(listOf(PLAIN[occasion]).map(fill), said)
    const example = heard && speaker.taught?.find((one) => dropSigns(one.heard) === dropSigns(heard))
    const wanted = example && choose(example.replies)
    if (wanted) return wanted
    if (occasion === 'nod') return begin()
    if (occasion === 'tells' || occasion === 'andYou')
      return `${answer(occasion) ?? ''}${tell() ?? findOldest(speaker.life, said) ?? ask() ?? ''}`
    // what somebody tells of themselves holds also when they are asked
    const [, skill] = (occasion === 'skill' && /会(?:不会)?([^吗么呢啊，。！？!?]{2,})/.exec(heard ?? '')) || []
    const known = skill && speaker.life.find((text) => text.includes(skill))
    if (known) return known
    // whoever is told something asks on, or has something like it to tell
    const alike = speaker.life.filter((text) => thingsIn(text).some((thing) => things.includes(thing)))
    const likeness = COMPARABLE.includes(occasion) && !speaker[occasion] ? choose(alike) : undefined
    return likeness ? `${answer('listens') ?? ''}${likeness}` : answer(occasion)
  }

  if (form === 'page') return tell() ?? findOldest(speaker.life, said) ?? ask() ?? ''
  // at a game nobody tells of their life
  if (form === 'game' && ['statement', 'nod', 'question'].includes(reading.occasion))
    return answer('plays') ?? '到你了。'
  if (form === 'comment')
    return (reading.occasion === 'statement' ? undefined : respond()) ?? answer('comment') ?? '看到了。'
  const words = respond() ?? begin() ?? findOldest([...speaker.life, ...listOf(PLAIN.asks)], said) ?? ''
  if (form === 'line') return words
  const acts = speaker.acts.filter((act) => !moment.said.slice(-ACT_MEMORY).some((line) => line.includes(act)))
  const showsAct = acts.length > 0 && !words.includes('（') && (form === 'long' || between(0, 1) < 0.65)
  const opening = showsAct ? `（${pick(acts)}）${words}` : words
  return form === 'long' ? [opening, tell(), tell(), ask()].filter(Boolean).join('\n\n') : opening
}

/** The first thing that a new friend says in the messenger. */
export const greetNewFriend = (agent: Agent): string =>
  speak({
    speaker: speakerOf(agent),
    self: agent.name,
    name: '',
    closeness: 'friend',
    hour: 12,
    occasion: 'befriended',
    said: [],
    seed: '',
  })
