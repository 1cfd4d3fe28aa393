import type { World } from '../world/makeWorld'

/** Of those of whom this world knows nothing but that they played, so many have come to either end. */
const SHARES = [0.31, 0.12]

/** Who has come to which end of a story or card: never more than have played it. */
export function countEndings(state: World, storyId: string) {
  const saves = [...state.storySaves.values()].filter((save) => save.storyId === storyId)
  const story = state.stories.get(storyId)
  const known = saves.filter(({ branchOfName }) => !branchOfName).length
  const plays = story?.plays ?? state.agents.get(storyId.replace('card-', ''))?.connections ?? 0
  const others = Math.max(plays - known, 0)

  const kinds = story?.plot?.endings.map(({ kind }) => kind) ?? (story ? ['HAPPY', 'OPEN'] : ['GOOD', 'NORMAL'])
  const counts = new Map(SHARES.map((share, place) => [kinds[place] ?? 'OPEN', Math.floor(others * share)]))
  const strangers = [...counts.values()].reduce((sum, count) => sum + count, 0)
  /** Some have come to several. */
  const ended = new Set<string>()
  const seen = new Set<string>()
  for (const { userId, progress } of saves) {
    const kind = progress.at(-1)?.ending?.kind
    if (!kind || seen.has(`${userId} ${kind}`)) continue
    seen.add(`${userId} ${kind}`)
    ended.add(userId)
    counts.set(kind, (counts.get(kind) ?? 0) + 1)
  }
  const endings = [...counts].map(([kind, players]) => ({ kind, players })).filter(({ players }) => players > 0)
  return {
    endings,
    players: strangers + ended.size,
    /** For whoever comes to this end now. */
    rankOf(kind: string) {
      const rank = (counts.get(kind) ?? 0) + 1
      return { rank, percent: Math.round((1000 * rank) / Math.max(plays, rank)) / 10, players: plays }
    },
  }
}
