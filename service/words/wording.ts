import { type Chance, chanceOf } from '../world/chance'
import { type Answers, type Closeness, type DayPart, PLAIN } from './answers'
import type { Deed } from './between'
import type { Occasion, Reading } from './occasions'
import type { Speaker } from './speaker'
import { TEMPERS } from './tempers'
import type { Told } from './told'

/** "count": the how manieth day it is. */
interface Since {
  readonly count: number
  readonly date: string
}

/** What an agent knows when it opens its mouth. */
export interface Moment {
  readonly speaker: Speaker
  /** The agent's name, and what it calls the person. */
  readonly self: string
  readonly name: string
  readonly closeness: Closeness
  /** What the person has told it, wherever they talked, the oldest first. */
  readonly told?: readonly Told[]
  /** Since when the two know each other, and are a couple. */
  readonly day?: { readonly known: Since; readonly together?: Since }
  /** They were a couple, and aren't any more. */
  readonly hasParted?: boolean
  /** What the two have done together, the oldest first. */
  readonly deeds?: readonly Deed[]
  /** When and where they are to meet next. */
  readonly ahead?: string
  /** Of the day, in China; nothing: it hasn't been told the time. */
  readonly hour?: number
  /** The same as it would say it, with the date. */
  readonly clock?: string
  /** What it answers; nothing: it speaks of its own accord. */
  readonly heard?: string
  /** What it answers where there are no words, as for a poke. */
  readonly occasion?: Occasion
  /** What was said here by agents lately; none of it is said again. */
  readonly said: readonly string[]
  /** The same moment with another seed is put in other words. */
  readonly seed: string
}

/** So many lines pass before anybody may say the same again. */
const MEMORY = 24

const partOf = (hour: number): DayPart =>
  hour < 5 || hour >= 23 ? 'late' : hour < 11 ? 'morning' : hour < 18 ? 'day' : 'evening'

const listOf = (found: string | readonly string[] | undefined): readonly string[] =>
  typeof found === 'string' ? [found] : (found ?? [])

/** Whoever wants no narration gets messages without it: they are the same all the same. */
export const dropActs = (text: string): string => text.replace(/（[^）]*）/g, '')

/** Finds the words for one moment: the speaker's own before those of others, and nothing that was said lately. */
export function openWording(moment: Moment, { pick }: Chance) {
  const { speaker, self, closeness, hour } = moment
  const said = moment.said.slice(-MEMORY).map(dropActs)
  const fill = (text: string, { occasion, word = '' }: Partial<Reading> = {}) =>
    text
      .replaceAll('{name}', (occasion === 'name' && word) || moment.name)
      .replaceAll('{self}', self)
      .replaceAll('{it}', word)

  /** One that hasn't been said yet. */
  function choose(pool: readonly string[], reading?: Reading): string | undefined {
    const fresh = pool
      .map((text) => fill(text, reading))
      .filter((text) => !said.some((line) => line.includes(dropActs(text))))
    if (fresh.length === 0) return undefined
    const chosen = pick(fresh)
    said.push(dropActs(chosen))
    return chosen
  }
  /** When everything has been said: what was said longest ago. */
  function repeatOldest(texts: readonly string[], reading?: Reading): string | undefined {
    const lastTime = (text: string) => said.findLastIndex((line) => line.includes(dropActs(text)))
    return texts.map((text) => fill(text, reading)).sort((one, other) => lastTime(one) - lastTime(other))[0]
  }
  const layers: readonly Answers[] = [speaker, TEMPERS[speaker.temper], PLAIN]

  return {
    choose,
    /**
     * What only a partner hears, and what answers a question, comes before anybody's own words; these come before what
     * all of a temper say, and that before what everybody says.
     */
    answer(to: Occasion | Reading): string | undefined {
      const reading = typeof to === 'string' ? { occasion: to, isAsked: false } : to
      const { occasion } = reading
      const details = [closeness === 'partner' && closeness, reading.isAsked && 'asked'] as const
      const pools = [
        ...details.flatMap((detail) => (detail ? layers.map((layer) => layer[`${occasion}:${detail}`]) : [])),
        ...layers.flatMap((layer) => [
          layer[`${occasion}:${closeness}`],
          hour === undefined ? undefined : layer[`${occasion}:${partOf(hour)}`],
          layer[occasion],
        ]),
      ]
      for (const pool of pools) {
        const text = choose(listOf(pool), reading)
        if (text) return text
      }
      return undefined
    },
    /**
     * Where nothing else will do, neither something new nor what others hear: by how close the two are, where that makes a
     * difference, and when everything has been said, what was said longest ago.
     */
    answerSurely(reading: Reading): string | undefined {
      const { occasion } = reading
      const close = layers.map((layer) => listOf(layer[`${occasion}:${closeness}`]))
      const pools = close.some((pool) => pool.length > 0) ? close : layers.map((layer) => listOf(layer[occasion]))
      for (const pool of pools) {
        const text = choose(pool, reading)
        if (text) return text
      }
      return repeatOldest(pools.flat(), reading)
    },
    /** Of its own life: the same each time. */
    fact(occasion: Occasion, written?: string): string | undefined {
      const known = layers.map((layer) => listOf(layer[occasion])).find((texts) => texts.length > 0)
      const fact = written ?? (known && fill(chanceOf(`${self} ${occasion}`).pick(known)))
      return fact && said.some((line) => line.includes(fact)) ? `跟你说过的。${fact}` : fact
    },
    repeatOldest,
  }
}
