import type { Person } from '../world/records'

/** Named as in the prices that the app is told. */
export type FreeFeature = 'phoneInspection' | 'impression' | 'diary' | 'conversationStory'

const FEATURES: readonly FreeFeature[] = ['phoneInspection', 'impression', 'diary', 'conversationStory']
const used = new WeakMap<Person, Set<FreeFeature>>()
const usedBy = (person: Person) => {
  const known = used.get(person) ?? new Set()
  used.set(person, known)
  return known
}

/** Whether this time is free; the next one isn't. */
export function takeFreeTurn(person: Person, feature: FreeFeature): boolean {
  const isFree = !usedBy(person).has(feature)
  usedBy(person).add(feature)
  return isFree
}
export const giveBackFreeTurn = (person: Person, feature: FreeFeature) => void usedBy(person).delete(feature)

export const describeFreeTurns = (person: Person) =>
  Object.fromEntries(FEATURES.map((feature) => [`${feature}FreeAvailable`, !usedBy(person).has(feature)]))
