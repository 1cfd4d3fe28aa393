import { answerOf, hasDeviceKey, itemsOf, openDeviceKey, type Sealed, seal, unseal } from './deviceKey'
import { hasHost, nativeChannel } from './host'

/**
 * Tokens and other things that nobody else may read. On Android the host keeps them under a key of the phone's
 * keystore. In a browser they lie encrypted in IndexedDB, under a key that scripts can use but never take out.
 */
export interface SecureStore {
  read(key: string): Promise<string | undefined>
  write(key: string, value: string): Promise<void>
  remove(key: string): Promise<void>
}

export function memoryStore(items = new Map<string, string>()): SecureStore {
  return {
    read: async (key) => items.get(key),
    write: async (key, value) => void items.set(key, value),
    remove: async (key) => void items.delete(key),
  }
}

const browserStore: SecureStore = {
  async read(name) {
    const { db } = await openDeviceKey()
    const sealed = (await answerOf(itemsOf(db, 'readonly').get(`item:${name}`))) as Sealed | undefined
    return sealed && new TextDecoder().decode(await unseal(sealed))
  },
  async write(name, value) {
    const sealed = await seal(new TextEncoder().encode(value))
    const { db } = await openDeviceKey()
    await answerOf(itemsOf(db, 'readwrite').put(sealed, `item:${name}`))
  },
  async remove(name) {
    const { db } = await openDeviceKey()
    await answerOf(itemsOf(db, 'readwrite').delete(`item:${name}`))
  },
}

function hostStore(): SecureStore {
  const channel = nativeChannel('com.tidewell/secure_store')
  return {
    read: async (key) => (await channel.invoke<string | null>('read', { key })) ?? undefined,
    write: (key, value) => channel.invoke('write', { key, value }),
    remove: (key) => channel.invoke('remove', { key }),
  }
}

/** Where the browser refuses to keep anything, or can't read it any more, the app still runs until it is closed. */
function orMemory(store: SecureStore, spare = memoryStore()): SecureStore {
  return {
    read: (key) => store.read(key).catch(() => spare.read(key)),
    write: (key, value) => store.write(key, value).catch(() => spare.write(key, value)),
    remove: (key) => store.remove(key).catch(() => spare.remove(key)),
  }
}

function chooseStore(): SecureStore {
  if (hasHost()) return hostStore()
  // without keys nothing outlives the app
  return hasDeviceKey() ? orMemory(browserStore) : memoryStore()
}

export const secureStore: SecureStore = chooseStore()
