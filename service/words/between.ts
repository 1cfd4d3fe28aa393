import type { Occasion, Reading } from './occasions'

/** Something that a person and an agent have done together, or one for the other. */
export interface Deed {
  readonly kind: 'gift' | 'game' | 'date'
  /** What was given or played, or where they were. */
  readonly name: string
  readonly end?: GameEnd
}

/** How a game has ended for the two; in a round of three they may have been on one side. */
export type GameEnd = 'userWon' | 'agentWon' | 'wonTogether' | 'lostTogether' | 'drawn' | 'broken'

/** Which deed answers a question, and how, when there was none. */
const ASKED: { readonly [on in Occasion]?: readonly [kind: Deed['kind'], none: Occasion] } = {
  given: ['gift', 'ungiven'],
  outcome: ['game', 'unplayed'],
  again: ['game', 'accepts'],
  went: ['date', 'unmet'],
}

/** A question about what the two had together is answered by the last time, or by there having been none. */
export function readDeeds(reading: Reading, deeds: readonly Deed[]): Reading {
  const [kind, none] = ASKED[reading.occasion] ?? []
  if (!kind || !none) return reading
  const deed = deeds.findLast((one) => one.kind === kind)
  if (!deed) return { occasion: none, isAsked: false }
  return { occasion: (reading.occasion === 'outcome' && deed.end) || reading.occasion, word: deed.name, isAsked: false }
}
