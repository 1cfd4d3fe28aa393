import type { World } from '../world/makeWorld'
import { oneFor } from './oneFor'
import type { StorySave } from './storySave'
import type { StoryEnd } from './storyTelling'

/** The shares of invented players who have reached the first and the second ending. */
const SHARES = [0.31, 0.12]

interface Arrival {
  readonly userId: string
  readonly storyId: string
  readonly ending: StoryEnd
}

/** Who has reached which ending, oldest first. This stays, even if the save is changed or deleted. */
const arrivalsIn = oneFor((_: World): Arrival[] => [])

/** The endings that a user has reached, the latest first: it represents its kind. */
export const endingsOf = (state: World, userId: string, storyId: string): StoryEnd[] =>
  arrivalsIn(state)
    .flatMap((one) => (one.userId === userId && one.storyId === storyId ? one.ending : []))
    .reverse()

/** Notes each ending only once for each user. */
export function noteEnding(state: World, { userId, storyId }: StorySave, ending: StoryEnd) {
  const isKnown = endingsOf(state, userId, storyId).some(
    ({ kind, title }) => kind === ending.kind && title === ending.title,
  )
  if (!isKnown) arrivalsIn(state).push({ userId, storyId, ending })
}

/** How often each story or card was begun since the stand-in was started. All other plays are invented. */
const playsIn = oneFor((_: World) => new Map<string, number>())

export const notePlay = (state: World, storyId: string) =>
  playsIn(state).set(storyId, (playsIn(state).get(storyId) ?? 0) + 1)

/** Counts who has reached which ending of a story or card. There are never more people than plays. */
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
  /** Users who have reached several endings of one kind count once. */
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
    /**
     * The user's rank among those who have reached this kind of ending. Users who haven't are ranked as the next one.
     */
    rankOf(kind: string, userId: string) {
      const arrived = arrivedAt(kind)
      const place = arrived.includes(userId) ? arrived.indexOf(userId) : arrived.length
      const rank = (strangers.get(kind) ?? 0) + place + 1
      return { rank, percent: Math.round((1000 * rank) / Math.max(plays, rank)) / 10, players: plays }
    },
  }
}
