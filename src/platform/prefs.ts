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

export function createPrefs(shelf: Shelf = browserShelf()): Prefs {
  const read = async (key: string): Promise<PrefValue | undefined> => {
    const text = shelf.getItem(key)
    if (text === null) return undefined
    try {
      return JSON.parse(text) as PrefValue
    } catch {
      return undefined
    }
  }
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
    write: async (key, value) => shelf.setItem(key, JSON.stringify(value)),
    remove: async (key) => shelf.removeItem(key),
    keys: async (prefix = '') =>
      Array.from({ length: shelf.length }, (_, index) => shelf.key(index) ?? '').filter((key) =>
        key.startsWith(prefix),
      ),
  }
}

/** What belongs to the phone, whoever holds it. A user's own things go through `userPrefs()` of core. */
export const devicePrefs = createPrefs()
