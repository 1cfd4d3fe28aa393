/** Plain settings, drafts and flags. Keys are those that earlier versions of the app wrote. */
export type PrefValue = string | boolean | number | string[]

export interface Prefs {
  read(key: string): Promise<PrefValue | undefined>
  readText(key: string): Promise<string | undefined>
  readBool(key: string): Promise<boolean | undefined>
  readInt(key: string): Promise<number | undefined>
  readTextList(key: string): Promise<string[] | undefined>
  write(key: string, value: PrefValue): Promise<void>
  remove(key: string): Promise<void>
  /** All keys that begin with the prefix. */
  keys(prefix?: string): Promise<string[]>
}

type Shelf = Pick<Storage, 'getItem' | 'setItem' | 'removeItem' | 'key' | 'length'>

/** Outside a browser (tests) and where storage is switched off, things are kept until the app ends. */
export function memoryShelf(): Shelf {
  const items = new Map<string, string>()
  return {
    getItem: (key) => items.get(key) ?? null,
    setItem: (key, value) => void items.set(key, value),
    removeItem: (key) => void items.delete(key),
    key: (index) => [...items.keys()][index] ?? null,
    get length() {
      return items.size
    },
  }
}

function browserShelf(): Shelf {
  try {
    return window.localStorage
  } catch {
    return memoryShelf()
  }
}

function parseValue(text: string | null): PrefValue | undefined {
  if (text === null) return undefined
  try {
    return JSON.parse(text) as PrefValue
  } catch {
    return undefined
  }
}

/**
 * Tells what other tabs write, each value in its turn: this tab may have slept, and by now something else may be stored,
 * or nothing. Answers the way to stop.
 */
export function watchOtherTabs(hear: (key: string, value: PrefValue) => void): () => void {
  if (typeof window === 'undefined') return () => {}
  const follow = ({ key, newValue }: StorageEvent) => {
    const value = parseValue(newValue)
    if (key !== null && value !== undefined) hear(key, value)
  }
  window.addEventListener('storage', follow)
  return () => window.removeEventListener('storage', follow)
}

export function createPrefs(shelf: Shelf = browserShelf()): Prefs {
  /** What a device that is full has no room for: until the app ends it isn't lost. */
  const spare = new Map<string, string>()
  const put = (key: string, text: string) => {
    try {
      shelf.setItem(key, text)
      spare.delete(key)
    } catch (error) {
      console.debug(error)
      spare.set(key, text)
    }
  }
  const read = async (key: string) => parseValue(spare.get(key) ?? shelf.getItem(key))
  const readAs = async <T extends PrefValue>(key: string, fits: (value: PrefValue) => value is T) => {
    const value = await read(key)
    return value !== undefined && fits(value) ? value : undefined
  }
  return {
    read,
    readText: (key) => readAs(key, (value) => typeof value === 'string'),
    readBool: (key) => readAs(key, (value) => typeof value === 'boolean'),
    readInt: (key) => readAs(key, (value): value is number => Number.isInteger(value)),
    readTextList: (key) => readAs(key, Array.isArray),
    write: async (key, value) => put(key, JSON.stringify(value)),
    async remove(key) {
      spare.delete(key)
      shelf.removeItem(key)
      // there may be room again
      for (const [waiting, text] of spare) put(waiting, text)
    },
    async keys(prefix = '') {
      const kept = Array.from({ length: shelf.length }, (_, index) => shelf.key(index) ?? '')
      return [...new Set([...kept, ...spare.keys()])].filter((key) => key.startsWith(prefix))
    },
  }
}

/** What belongs to the phone, whoever holds it. A user's own things go through `userPrefs()` of core. */
export const devicePrefs = createPrefs()
