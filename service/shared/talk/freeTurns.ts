import type { Person } from '../../world/records'
import { oneFor } from '../oneFor'

/** The names are part of the fields with prices in the API. */
export type FreeFeature = 'phoneInspection' | 'impression' | 'diary' | 'conversationStory'

/** In energy. The first use is free. */
const PIECE_COSTS: Record<FreeFeature, number> = {
  phoneInspection: 100,
  impression: 60,
  diary: 80,
  conversationStory: 100,
}
const usedBy = oneFor<Person, Set<FreeFeature>>(() => new Set())

/** Returns the price of this use, and notes it. The first one is free. */
export function priceOfTurn(person: Person, feature: FreeFeature): number {
  const isFree = !usedBy(person).has(feature)
  usedBy(person).add(feature)
  return isFree ? 0 : PIECE_COSTS[feature]
}
export const giveBackFreeTurn = (person: Person, feature: FreeFeature) => void usedBy(person).delete(feature)

/** The fields with prices in the API. */
export const describePieceCosts = (person: Person) =>
  Object.fromEntries(
    (Object.keys(PIECE_COSTS) as FreeFeature[]).flatMap((feature) => [
      [`${feature}Cost`, PIECE_COSTS[feature]],
      [`${feature}FreeAvailable`, !usedBy(person).has(feature)],
    ]),
  )
