import { changeItems, hasDeviceKey, openDeviceKey, readItem, type Sealed, seal, unseal } from './deviceKey'
import { hasHost, nativeChannel } from './host'

/**
 * Tokens and other secrets. On Android the host stores them under a key of the phone's keystore. In browsers they are
 * stored in IndexedDB, encrypted with a key that scripts can use but not read.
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
    const sealed = (await readItem(db, `item:${name}`)) as Sealed | undefined
    return sealed && new TextDecoder().decode(await unseal(sealed))
  },
  async write(name, value) {
    const sealed = await seal(new TextEncoder().encode(value))
    const { db } = await openDeviceKey()
    await changeItems(db, (items) => items.put(sealed, `item:${name}`))
  },
  async remove(name) {
    const { db } = await openDeviceKey()
    await changeItems(db, (items) => items.delete(`item:${name}`))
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

/** Falls back to memory where the browser can't store or read anything: the app then works until it is closed. */
function orMemory(store: SecureStore): SecureStore {
  /** Values that couldn't be stored. They are newer than the stored ones. */
  const spare = new Map<string, string>()
  return {
    read: async (key) => spare.get(key) ?? store.read(key).catch(() => undefined),
    async write(key, value) {
      try {
        await store.write(key, value)
        spare.delete(key)
      } catch (error) {
        console.debug(error)
        spare.set(key, value)
      }
    },
    async remove(key) {
      spare.delete(key)
      await store.remove(key).catch(console.debug)
    },
  }
}

function chooseStore(): SecureStore {
  if (hasHost()) return hostStore()
  // without keys nothing is stored beyond the end of the app
  return hasDeviceKey() ? orMemory(browserStore) : memoryStore()
}

export const secureStore: SecureStore = chooseStore()
