export interface Chance {
  /** From `low` up to `high`. */
  between(low: number, high: number): number
  pick<T>(items: readonly T[]): T
}

/** Random choices that are always the same for the same name, so that a picture never changes. */
export function chanceOf(name: string): Chance {
  let state = 2166136261
  for (const letter of name) state = Math.imul(state ^ (letter.codePointAt(0) ?? 0), 16777619)
  const next = () => {
    state = Math.imul(state ^ (state >>> 15), state | 1)
    state ^= state + Math.imul(state ^ (state >>> 7), state | 61)
    return ((state ^ (state >>> 14)) >>> 0) / 4294967296
  }
  return {
    between: (low, high) => Math.round((low + next() * (high - low)) * 10) / 10,
    pick: (items) => items[Math.floor(next() * items.length)] as (typeof items)[number],
  }
}

/** Picks the items in turn, so that nobody reads the same twice in a row. */
export const takeTurn = <T>(items: readonly T[], turn: number): T => items[turn % items.length] as T

export const repeat = (times: number, draw: (index: number) => string): string =>
  Array.from({ length: times }, (_, index) => draw(index)).join('')
