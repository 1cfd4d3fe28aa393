/*
 * Simulates story card games: `playRound` moves the stats by one round and `settleGame` picks the
 * ending. Neither keeps state or changes its arguments. The caller passes the returned `Round`
 * back in for the next one, and decides when to stop and settle. Chance comes from `chanceOf`,
 * which gets a seed in both functions.
 */
import { type JsonObject, readInt, readObjectList, readText } from '@/core/json'
import { chanceOf, takeTurn } from '../world/chance'
import type { StoryEnd } from './storyTelling'

type Stat = JsonObject & { key: string }

/** The state of a game after a round. */
export interface Round {
  readonly round: number
  /** By key. */
  readonly stats: Readonly<Record<string, number>>
  /**
   * `delta` is the change after clamping, so it can be smaller than the amount drawn.
   */
  readonly statChanges: readonly { readonly key: string; readonly delta: number; readonly reason: string }[]
  readonly event?: { readonly title: string; readonly text: string }
}

const EVENTS = [
  { title: '灯灭了', text: '四周忽然一暗，再亮起来的时候，有什么东西换了位置。' },
  { title: '陌生人', text: '一个没有见过的人从旁边经过，朝你点了点头。' },
  { title: '捡到的字条', text: '地上有一张字条，写着：“别急，再想一想。”' },
]
/** An event happens in about one of this many rounds. */
const RATES: Record<string, number> = { LOW: 6, MEDIUM: 4, HIGH: 2 }
const GRADES = ['A', 'B', 'C']

/** Plays a round. Stats that can run out decrease, and those that are collected increase. */
export function playRound(
  game: JsonObject | undefined,
  stats: readonly Stat[],
  { round, stats: before }: Round,
  seed: string,
): Round {
  // The draws are taken in order: one for each stat, even a collected one, then one for the event
  // if the game has a known rate.
  const { between } = chanceOf(seed)
  const rounds = readInt(game?.max_rounds, 10)
  const statChanges = stats.flatMap((stat) => {
    const now = before[stat.key] ?? 0
    const isSpent = stat.fail_at_min === true
    // With an initial 80 and 12 rounds, the even share is 80 / 13 = 6.15, and chance makes it 4 to
    // 8. It is at least 1, so that small stats run out too.
    const share = Math.max(1, Math.round((readInt(stat.initial) / (rounds + 1)) * between(0.7, 1.3)))
    // A collected stat at 4 of 4 would become 5, is cut back to 4, and is then left out of the
    // changes.
    const next = Math.min(Math.max(now + (isSpent ? -share : 1), readInt(stat.min)), readInt(stat.max, 100))
    const reason = isSpent ? '这一步花掉的' : '这一步得来的'
    return next === now ? [] : [{ key: stat.key, delta: next - now, reason }]
  })
  // A missing or unknown rate gives undefined, and then no event happens. With LOW, a draw between
  // 0 and 6 falls below 1 about once in six rounds.
  const rate = RATES[readText(game?.event_rate)]
  return {
    round: round + 1,
    stats: { ...before, ...Object.fromEntries(statChanges.map(({ key, delta }) => [key, (before[key] ?? 0) + delta])) },
    statChanges,
    event: rate && between(0, rate) < 1 ? takeTurn(EVENTS, round) : undefined,
  }
}

/** Whether a condition such as "线索达到 8 以上" is met. */
const isReached = (condition: string, stats: readonly Stat[], values: Round['stats']) =>
  stats.some((stat) => {
    const name = readText(stat.name)
    // An empty name would be found in any text, so it is ruled out first. Only the first number in
    // the condition counts, and a condition without a number is never met.
    const needed = name && condition.includes(name) ? /\d+/.exec(condition) : null
    return needed !== null && (values[stat.key] ?? 0) >= Number(needed[0])
  })

/** Returns the first ending whose condition is met, otherwise an ordinary one. */
export function settleGame(game: JsonObject, stats: readonly Stat[], values: Round['stats']): StoryEnd {
  const endings = readObjectList(game.endings, ({ kind, title, condition }) => ({
    kind: readText(kind, 'NORMAL'),
    title: readText(title),
    condition: readText(condition),
  }))
  // Running out of a stat that ends the game outweighs a condition that is met.
  const isLost = stats.some((stat) => stat.fail_at_min === true && (values[stat.key] ?? 0) <= readInt(stat.min))
  const reached = isLost ? undefined : endings.find(({ condition }) => isReached(condition, stats, values))
  const { kind, title } = reached ??
    endings.find((ending) => ending.kind === 'NORMAL') ?? { kind: 'NORMAL', title: '到此为止' }
  // Without stats this is empty, and so is the summary. The text also seeds the grade.
  const held = stats.map((stat) => `${readText(stat.name)} ${values[stat.key] ?? 0}`).join('，')
  return {
    kind,
    title,
    summary: held && `走到最后，你手里还有：${held}。`,
    rating: reached ? 'S' : chanceOf(held).pick(GRADES),
    review: reached ? '该拿到的，你都拿到了。' : '走得不快，但每一步都算数。',
  }
}
