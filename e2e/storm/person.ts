import type { BrowserContext, Page } from 'playwright'
import type { RunningService } from '#service/server'
import { type Chance, chanceOf } from '#service/world/chance'
import { followSteps } from './trail'
import { wordsIn } from './words'

/** Something that went wrong, with the steps that led there. */
export interface Finding {
  readonly what: string
  readonly steps: readonly string[]
}

/** How many of the last steps a finding shows. */
const STEPS = 18

/** A feature's part in the storm: the default export of `e2e/NAME.storm.ts`. */
export interface StormPart {
  /** Prepares the person's data before the storm begins. */
  prepare?(person: Person): void
  /**
   * Actions of people, by name. They are chosen at random. They may fail, because requests fail on purpose. Like a
   * person, they wait some seconds for anything, and then something else is tried.
   */
  readonly moves: Record<string, (person: Person) => Promise<void>>
  /** After the storm, in a new tab: opens the pages on which the app finishes what was left open. */
  settle?(person: Person): Promise<void>
  /** This part must settle before all others. */
  readonly settlesFirst?: boolean
  /**
   * All texts of this person that the service has. What was `typed` must be in exactly one of these, or once on the
   * device.
   */
  texts?(person: Person): readonly string[]
  /** Faults that the numbers show after the storm, such as something that was paid twice. */
  balance?(person: Person): readonly string[]
}

export interface Person {
  readonly userId: string
  readonly service: RunningService
  readonly chance: Chance
  readonly context: BrowserContext
  /** The current tab. */
  page: Page
  /** The storm is over: nothing may fail on purpose any more. */
  readonly isSettling?: boolean
  /** Everything that is stored on the device: keys and JSON. */
  readDevice(page: Page): Promise<[string, string][]>
  /** A new word that is unique in the storm. */
  newWords(): string
  /** Notes that this text is in a field: from now on it must not be lost. Called by `write()`. */
  typed(text: string): void
  /** Notes that the person has deleted or replaced this text. */
  forget(text: string): void
  /** Counts something for `balance`. */
  count(what: string, by?: number): number
  note(step: string): void
  /** Reports a fault with the last steps, or with all steps of the given words. */
  tell(fault: string, words?: string): void
}

export function createPerson(
  parts: Pick<Person, 'userId' | 'service' | 'context' | 'page' | 'readDevice'>,
  index: number,
  seed: string,
  findings: Finding[],
) {
  const counts = new Map<string, number>()
  const said = new Set<string>()
  const steps: string[] = []
  const startedAt = Date.now()
  let number = 0
  const person: Person = {
    ...parts,
    chance: chanceOf(`${seed} ${index}`),
    newWords() {
      return `w${index}x${++number}z`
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
    tell(fault, words) {
      const what = `${parts.userId}: ${fault}`
      findings.push({ what, steps: words ? followSteps(steps, words) : steps.slice(-STEPS) })
    },
  }
  return { person, said }
}
