export interface Tile {
  id: string
  color: 'BLACK' | 'WHITE'
  number: number
  revealed: boolean
  /** Drawn in this turn. It is revealed if the guess is wrong. */
  pending: boolean
}

/** From left to right: by number, black before white. */
const compareTiles = (one: Tile, other: Tile) => one.number - other.number || one.color.localeCompare(other.color)

export const insertTile = (hand: Tile[], tile: Tile) => hand.push(tile) && hand.sort(compareTiles)

/** All 24 tiles. The same seed gives the same order, so that a game can be played again. */
export function shuffleTiles(seed: number): Tile[] {
  const tiles = (['BLACK', 'WHITE'] as const).flatMap((color) =>
    Array.from({ length: 12 }, (_, number) => ({
      id: '',
      color,
      number,
      revealed: false,
      pending: false,
    })),
  )
  let state = seed
  const roll = () => {
    state = (state * 48_271 + 11) % 2_147_483_647
    return state / 2_147_483_647
  }
  for (let last = tiles.length - 1; last > 0; last--) {
    const other = Math.floor(roll() * (last + 1))
    const [one, two] = [tiles[last], tiles[other]]
    if (one && two) [tiles[last], tiles[other]] = [two, one]
  }
  // ids must not reveal the numbers
  return tiles.map((tile, place) => ({ ...tile, id: `t${seed}-${place}` }))
}

export interface Guess {
  tile: Tile
  number: number
}

/**
 * Chooses the tile with the fewest possible numbers, and one of these. It only uses what the guesser can see: the open
 * tiles, their own hand and the numbers that were wrong before.
 */
export function chooseGuess(hand: readonly Tile[], own: readonly Tile[], wrong: readonly Guess[]): Guess | undefined {
  const seen = [...own, ...hand.filter(({ revealed }) => revealed)]
  const options = hand.flatMap((tile, index) => {
    if (tile.revealed) return []
    const low = hand.slice(0, index).findLast(({ revealed }) => revealed)?.number ?? 0
    const high = hand.slice(index).find(({ revealed }) => revealed)?.number ?? 11
    const numbers = Array.from({ length: high - low + 1 }, (_, step) => low + step).filter(
      (number) =>
        !seen.some((other) => other.color === tile.color && other.number === number) &&
        !wrong.some((guess) => guess.tile === tile && guess.number === number),
    )
    const number = numbers[Math.floor((numbers.length * (index + 0.5)) / hand.length)]
    return number === undefined ? [] : { tile, number, count: numbers.length }
  })
  return options.sort((one, other) => one.count - other.count)[0]
}
