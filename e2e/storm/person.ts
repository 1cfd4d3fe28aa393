import type { BrowserContext, Page } from 'playwright'
import type { RunningService } from '#service/server'
import { type Chance, chanceOf } from '#service/world/chance'
import { wordsIn } from './words'

/** What one feature brings into the storm: a default export of `e2e/NAME.storm.ts`. */
export interface StormPart {
  /** What the person has when the storm begins. */
  prepare?(person: Person): void
  /**
   * What people do there, by its name; one is chosen now and then. A move may fail, for the weather is bad. It waits
   * a few seconds for anything, like a person, and then something else is tried.
   */
  readonly moves: Record<string, (person: Person) => Promise<void>>
  /** When all is calm: gives the app the occasion to clear up what was left open, in a tab of its own. */
  settle?(person: Person): Promise<void>
  /** Nobody else's settling leads anywhere before this one's. */
  readonly settlesFirst?: boolean
  /**
   * Every text that the service now holds of this person. What was `typed` must stand in exactly one of these, or in one
   * place on the device.
   */
  texts?(person: Person): readonly string[]
  /** What doesn't add up now, in words: something paid twice, bought and not there. */
  balance?(person: Person): readonly string[]
}

export interface Person {
  readonly userId: string
  readonly service: RunningService
  readonly chance: Chance
  readonly context: BrowserContext
  /** The tab in use. */
  page: Page
  /** What the device keeps: keys, and JSON. */
  readDevice(page: Page): Promise<[string, string][]>
  /** Words that nobody has said before. */
  newWords(): string
  /** They stand in a field: from now on they must not be lost. `write()` types and calls this. */
  typed(text: string): void
  /** The person has deleted them, or typed over them. */
  forget(text: string): void
  /** Counts something for `balance`. */
  count(what: string, by?: number): number
  note(step: string): void
}

export function createPerson(
  parts: Pick<Person, 'userId' | 'service' | 'context' | 'page' | 'readDevice'>,
  place: number,
  seed: string,
) {
  const counts = new Map<string, number>()
  const said = new Set<string>()
  const steps: string[] = []
  const startedAt = Date.now()
  let number = 0
  const person: Person = {
    ...parts,
    chance: chanceOf(`${seed} ${place}`),
    newWords() {
      return `w${place}x${++number}z`
    },
    typed(text) {
      for (const words of wordsIn(text)) said.add(words)
      person.note(`  typed ${text}`)
    },
    forget(text) {
      for (const words of wordsIn(text)) said.delete(words)
    },
    count(what, by = 0) {
      const sum = (counts.get(what) ?? 0) + by
      counts.set(what, sum)
      return sum
    },
    note(step) {
      steps.push(`${((Date.now() - startedAt) / 1000).toFixed(1)} s ${step}`)
    },
  }
  return { person, said, steps }
}
