import { deviceSealer, type Sealer } from './sealedText'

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

/** For tests and browsers without storage: keeps everything until the app ends. */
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
 * Calls `hear` with every value that another tab writes, in order, and with undefined when it removes one. Don't read the
 * storage instead: it may already hold something newer. Returns a function that stops this.
 */
export function watchOtherTabs(hear: (key: string, value: PrefValue | undefined) => void): () => void {
  if (typeof window === 'undefined') return () => {}
  const follow = ({ key, newValue }: StorageEvent) => {
    if (key !== null) hear(key, parseValue(newValue))
  }
  window.addEventListener('storage', follow)
  return () => window.removeEventListener('storage', follow)
}

/** Keys with a colon contain a user's id: "chat_order:20001:10001". All others belong to the phone. */
const isPersonal = (key: string) => key.includes(':')

/** Marks encrypted values. No JSON begins with it. */
const SEALED = '~'

/**
 * Values that belong to a user are encrypted, because they stay on the device after signing out. They are first written
 * as plain text, since an app that is being closed has no time for encryption. `sealAll` encrypts what was left over at
 * the next start.
 */
export function createPrefs(shelf: Shelf = browserShelf(), sealer?: Sealer): Prefs & { sealAll(): Promise<void> } {
  /** What didn't fit on a full device. It is kept until the app ends. */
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
  async function sealPlace(key: string) {
    const text = isPersonal(key) ? shelf.getItem(key) : null
    if (!sealer || text === null || text.startsWith(SEALED)) return
    try {
      const sealed = SEALED + (await sealer.seal(text))
      // a newer value may have been written meanwhile
      if (shelf.getItem(key) === text) shelf.setItem(key, sealed)
    } catch (error) {
      // no key or no space: better unencrypted than lost
      console.debug(error)
    }
  }
  async function read(key: string) {
    const text = spare.get(key) ?? shelf.getItem(key)
    if (!sealer || !text?.startsWith(SEALED)) return parseValue(text)
    return parseValue(await sealer.unseal(text.slice(SEALED.length)).catch(() => null))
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
    async write(key, value) {
      put(key, JSON.stringify(value))
      void sealPlace(key)
    },
    async remove(key) {
      spare.delete(key)
      shelf.removeItem(key)
      // now there may be space for the rest
      for (const [waiting, text] of spare) put(waiting, text)
    },
    async keys(prefix = '') {
      const kept = Array.from({ length: shelf.length }, (_, index) => shelf.key(index) ?? '')
      return [...new Set([...kept, ...spare.keys()])].filter((key) => key.startsWith(prefix))
    },
    async sealAll() {
      for (const key of Array.from({ length: shelf.length }, (_, index) => shelf.key(index) ?? '')) await sealPlace(key)
    },
  }
}

/** Settings of the phone itself. Whatever belongs to a user is in `userPrefs()` of core. */
export const devicePrefs = createPrefs(undefined, deviceSealer)
