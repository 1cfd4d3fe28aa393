import type { World } from '../world/makeWorld'
import { oneFor } from './oneFor'
import type { StorySave } from './storySave'
import type { StoryEnd } from './storyTelling'

/** Of those of whom this world knows nothing but that they played, so many have come to either end. */
const SHARES = [0.31, 0.12]

interface Arrival {
  readonly userId: string
  readonly storyId: string
  readonly ending: StoryEnd
}

/** In the order in which people came. What was reached stays so, though its save may be taken back or deleted. */
const arrivalsIn = oneFor((_: World): Arrival[] => [])

/** The latest first: it stands for its kind. */
export const endingsOf = (state: World, userId: string, storyId: string): StoryEnd[] =>
  arrivalsIn(state)
    .flatMap((one) => (one.userId === userId && one.storyId === storyId ? one.ending : []))
    .reverse()

/** Each is noted once, however often somebody comes to it. */
export function noteEnding(state: World, { userId, storyId }: StorySave, ending: StoryEnd) {
  const isKnown = endingsOf(state, userId, storyId).some(
    ({ kind, title }) => kind === ending.kind && title === ending.title,
  )
  if (!isKnown) arrivalsIn(state).push({ userId, storyId, ending })
}

/** How often each story or card was begun since this world began: of the other plays nothing else is known. */
const playsIn = oneFor((_: World) => new Map<string, number>())

export const notePlay = (state: World, storyId: string) =>
  playsIn(state).set(storyId, (playsIn(state).get(storyId) ?? 0) + 1)

/** Who has come to which end of a story or card: never more than have played it. */
export function countEndings(state: World, storyId: string) {
  const story = state.stories.get(storyId)
  const plays = story?.plays ?? state.agents.get(storyId.replace('card-', ''))?.connections ?? 0
  const others = plays - (playsIn(state).get(storyId) ?? 0)

  const kinds =
    story?.formerEndings ??
    story?.plot?.endings.map(({ kind }) => kind) ??
    (story ? ['HAPPY', 'OPEN'] : ['GOOD', 'NORMAL'])
  const strangers = new Map(SHARES.map((share, place) => [kinds[place] ?? 'OPEN', Math.floor(others * share)]))
  const arrivals = arrivalsIn(state).filter((one) => one.storyId === storyId)
  /** Some have come to several. */
  const arrivedAt = (kind: string) => [
    ...new Set(arrivals.flatMap(({ userId, ending }) => (ending.kind === kind ? userId : []))),
  ]
  const endings = [...new Set([...strangers.keys(), ...arrivals.map(({ ending }) => ending.kind)])]
    .map((kind) => ({ kind, players: (strangers.get(kind) ?? 0) + arrivedAt(kind).length }))
    .filter(({ players }) => players > 0)
  return {
    endings,
    players:
      [...strangers.values()].reduce((sum, count) => sum + count, 0) + new Set(arrivals.map((one) => one.userId)).size,
    /** For whoever comes to this end now, or came to it before. */
    rankOf(kind: string, userId: string) {
      const arrived = arrivedAt(kind)
      const place = arrived.includes(userId) ? arrived.indexOf(userId) : arrived.length
      const rank = (strangers.get(kind) ?? 0) + place + 1
      return { rank, percent: Math.round((1000 * rank) / Math.max(plays, rank)) / 10, players: plays }
    },
  }
}
