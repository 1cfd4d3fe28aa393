import type { UserPrefs } from '@/core/userPrefs'
import { holdName, knowsOtherTabs } from '@/platform/tabLock'

/** The number of tabs that can have the same form open, each with its own content. */
const MOST_PLACES = 9

/** The place where one open form stores its content. */
export interface KeptPlace {
  readonly key: string
  /** The content that was left there. */
  readonly text: string | undefined
  release(): void
}

export const placesOf = (key: string): string[] =>
  Array.from({ length: MOST_PLACES }, (_, index) => (index === 0 ? key : `${key}~${index + 1}`))

/** Returns undefined if another tab uses the place. Without locks every place counts as free. */
const hold = async (place: string) => (knowsOtherTabs() ? holdName(place) : () => {})

/**
 * Two tabs with the same form would overwrite each other's content, so each open form gets its own place: the first
 * free one with something left in it, or else the first free one.
 */
export async function takePlace(own: UserPrefs, key: string): Promise<KeptPlace> {
  let empty: KeptPlace | undefined
  for (const place of placesOf(key)) {
    if (empty && (await own.readText(place)) === undefined) continue
    const release = await hold(place)
    if (!release) continue
    // read only now, when no other tab can write there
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

/** For content that moves to another name. Other content that waits there isn't overwritten. */
export async function takeEmptyPlace(own: UserPrefs, key: string): Promise<KeptPlace> {
  for (const place of placesOf(key)) {
    const release = await hold(place)
    if (release && (await own.readText(place)) === undefined) return { key: place, text: undefined, release }
    release?.()
  }
  return { key, text: undefined, release() {} }
}

/** Finds the content of all places whose keys begin with `beginning`, except those of open forms. */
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

/** For content that can be joined: also collects what closed tabs have left in the other places. */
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
