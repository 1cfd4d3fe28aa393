import { chanceOf } from '../../world/chance'

/** Cards that may be played together. Between combos of the same category and size, the higher rank wins. */
export interface Combo {
  category: string
  rank: number
  size: number
}

const TWO = 12
const SMALL_JOKER = 13
const BOMBS = ['BOMB', 'ROCKET']

/** 0 to 51 by rank and suit from the 3 up to the 2, then the small joker and the big one. */
export const rankOf = (card: number): number => (card < 52 ? Math.floor(card / 4) : SMALL_JOKER + card - 52)

export const isBomb = ({ category }: Combo): boolean => BOMBS.includes(category)

export const shuffleCards = (name: string): number[] => {
  const chance = chanceOf(name)
  return Array.from({ length: 54 }, (_, card) => ({ card, place: chance.between(0, 1_000_000) }))
    .sort((one, other) => one.place - other.place)
    .map(({ card }) => card)
}

function countRanks(cards: readonly number[]): Map<number, number> {
  const counts = new Map<number, number>()
  for (const card of cards) counts.set(rankOf(card), (counts.get(rankOf(card)) ?? 0) + 1)
  return counts
}

/** Whether the ranks are consecutive. A 2 and the jokers can't be part of a row. */
const isRow = (ranks: readonly number[]): boolean =>
  ranks.every((rank, place) => rank < TWO && rank === (ranks[0] ?? 0) + place)

/** Returns undefined if the rules don't allow these cards together. */
export function readCombo(cards: readonly number[]): Combo | undefined {
  const counts = countRanks(cards)
  const size = cards.length
  const ranks = [...counts.keys()].sort((one, other) => one - other)
  const ranksOf = (least: number) => ranks.filter((rank) => (counts.get(rank) ?? 0) >= least)
  const [rank = 0] = ranks
  const isEach = (count: number) => ranks.every((one) => counts.get(one) === count)
  const combo = (category: string, by = rank): Combo => ({ category, rank: by, size })

  if (size === 2 && rank === SMALL_JOKER) return combo('ROCKET')
  if (ranks.length === 1) return combo(['SINGLE', 'PAIR', 'TRIPLE', 'BOMB'][size - 1] ?? '')
  if (isEach(1) && size >= 5 && isRow(ranks)) return combo('STRAIGHT')
  if (isEach(2) && size >= 6 && isRow(ranks)) return combo('PAIR_STRAIGHT')

  const [four] = ranksOf(4)
  const isTwoPairs = ranks.every((one) => one === four || counts.get(one) === 2)
  if (four !== undefined && (size === 6 || (size === 8 && isTwoPairs))) return combo('FOUR_WITH_TWO', four)

  const triples = ranksOf(3)
  const rest = size - 3 * triples.length
  const arePairs = ranks.every((one) => triples.includes(one) || counts.get(one) === 2)
  const isCarried = rest === 0 || rest === triples.length || (rest === 2 * triples.length && arePairs)
  if (triples.length === 0 || !isCarried || (triples.length > 1 && !isRow(triples))) return undefined
  return combo(triples.length > 1 ? 'PLANE' : 'TRIPLE_WITH', triples[0])
}

export function beats(play: Combo, last: Combo): boolean {
  if (play.category === 'ROCKET' || last.category === 'ROCKET') return play.category === 'ROCKET'
  if (isBomb(play) !== isBomb(last)) return isBomb(play)
  return play.category === last.category && play.size === last.size && play.rank > last.rank
}

/** Chooses the lowest cards of one rank that are allowed. It doesn't think ahead, so people can win. */
export function choosePlay(hand: readonly number[], last: Combo | undefined): readonly number[] {
  const groups = new Map<number, number[]>()
  for (const card of [...hand].sort((one, other) => one - other))
    groups.set(rankOf(card), [...(groups.get(rankOf(card)) ?? []), card])
  for (const group of groups.values()) {
    const cards = last ? group.slice(0, last.size) : group
    const combo = readCombo(cards)
    if (combo && (!last || (cards.length === last.size && beats(combo, last)))) return cards
  }
  return []
}
