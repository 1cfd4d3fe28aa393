import type { UserPrefs } from '@/core/userPrefs'
import { holdName, knowsOtherTabs } from '@/platform/tabLock'

/** So many tabs can have the same form open, each with work of its own. */
const MOST_PLACES = 9

/** Where one open form keeps its work. */
export interface KeptPlace {
  readonly key: string
  /** What was left there. */
  readonly text: string | undefined
  release(): void
}

export const placesOf = (key: string): string[] =>
  Array.from({ length: MOST_PLACES }, (_, index) => (index === 0 ? key : `${key}~${index + 1}`))

/** Where nobody knows of other tabs, every place is free. */
const hold = async (place: string) => (knowsOtherTabs() ? holdName(place) : () => {})

/**
 * Two tabs with the same form would write over each other's work, so each open form has a place of its own: the first
 * free one with something left in it, or else the first free one.
 */
export async function takePlace(own: UserPrefs, key: string): Promise<KeptPlace> {
  let empty: KeptPlace | undefined
  for (const place of placesOf(key)) {
    if (empty && (await own.readText(place)) === undefined) continue
    const release = await hold(place)
    if (!release) continue
    // read when nobody else can write there any more
    const found = { key: place, text: await own.readText(place), release }
    if (found.text !== undefined) {
      empty?.release()
      return found
    }
    if (empty) release()
    else empty = found
  }
  return empty ?? { key, text: await own.readText(key), release() {} }
}

/** For work that gets another name: what waits there already is another one, and stays. */
export async function takeEmptyPlace(own: UserPrefs, key: string): Promise<KeptPlace> {
  for (const place of placesOf(key)) {
    const release = await hold(place)
    if (release && (await own.readText(place)) === undefined) return { key: place, text: undefined, release }
    release?.()
  }
  return { key, text: undefined, release() {} }
}

/** What was left in forms whose keys begin so, and stands in none that is open. */
export async function findLeftPlaces(own: UserPrefs, beginning: string): Promise<{ key: string; text: string }[]> {
  const found = []
  for (const key of await own.keys(beginning)) {
    const release = await hold(key)
    const text = release && (await own.readText(key))
    release?.()
    if (text !== undefined) found.push({ key, text })
  }
  return found
}

type Join = (mine: string | undefined, left: string | undefined) => string

const joinLines: Join = (...texts) => texts.filter(Boolean).join('\n')

/** It also brings along what tabs that have closed left in the other places, as words that one field holds do. */
export async function takeTextPlace(own: UserPrefs, key: string, join = joinLines): Promise<KeptPlace> {
  const mine = await takePlace(own, key)
  if (!knowsOtherTabs()) return mine
  let text = mine.text
  for (const place of placesOf(key)) {
    if (place === mine.key || !(await own.readText(place))) continue
    const release = await holdName(place)
    if (!release) continue
    text = join(text, await own.readText(place))
    await own.write(mine.key, text)
    await own.remove(place)
    release()
  }
  return { ...mine, text }
}
