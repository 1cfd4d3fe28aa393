import { devicePrefs, type Prefs } from '@/platform/prefs'
import { session } from './session'

export interface UserPrefs extends Omit<Prefs, 'keys'> {
  /** All keys that begin with `prefix`, which holds a colon. */
  keys(prefix: string): Promise<string[]>
}

/** "chat_order:10001" of the user 20001 is stored as "chat_order:20001:10001". */
export const keyOfUser = (userId: string | undefined, key: string): string =>
  key.replace(/(?=:)|$/, `:${userId ?? 'guest'}`)

/**
 * What the device stores for one user, such as searches, drafts and what was already seen. Other users of the phone
 * don't see it. Settings of the phone itself are in `devicePrefs`.
 *
 *   export const searchHistory = perUser(() => createSearchHistory(userPrefs()))
 *
 * It belongs to the user who is signed in when it is created, even if something is written after signing out.
 */
export function userPrefs(store: Prefs = devicePrefs): UserPrefs {
  const owner = session.readUserId()

  /** Earlier versions stored one value for all users. The first user who signs in takes it over. */
  async function takeOver(key: string): Promise<string> {
    const userId = await owner
    const own = keyOfUser(userId, key)
    const old = userId && (await store.read(own)) === undefined ? await store.read(key) : undefined
    if (old !== undefined) {
      await store.write(own, old)
      await store.remove(key)
    }
    return own
  }
  /** Cached for each key, so that writes happen in the order of the calls. */
  const places = new Map<string, Promise<string>>()
  const placeOf = (key: string) => {
    const place = places.get(key) ?? takeOver(key)
    places.set(key, place)
    return place
  }
  return {
    read: async (key) => store.read(await placeOf(key)),
    readText: async (key) => store.readText(await placeOf(key)),
    readBool: async (key) => store.readBool(await placeOf(key)),
    readInt: async (key) => store.readInt(await placeOf(key)),
    readTextList: async (key) => store.readTextList(await placeOf(key)),
    write: async (key, value) => store.write(await placeOf(key), value),
    remove: async (key) => store.remove(await placeOf(key)),
    async keys(prefix) {
      const own = keyOfUser(await owner, prefix)
      return (await store.keys(own)).map((key) => prefix + key.slice(own.length))
    },
  }
}
