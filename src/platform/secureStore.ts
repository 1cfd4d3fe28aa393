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

interface Sealed {
  iv: Uint8Array<ArrayBuffer>
  data: ArrayBuffer
}

const answerOf = <T>(request: IDBRequest<T>) =>
  new Promise<T>((ok, fail) => {
    request.onsuccess = () => ok(request.result)
    request.onerror = () => fail(request.error)
  })

export function memoryStore(items = new Map<string, string>()): SecureStore {
  return {
    read: async (key) => items.get(key),
    write: async (key, value) => void items.set(key, value),
    remove: async (key) => void items.delete(key),
  }
}

function browserStore(): SecureStore {
  const KEY = 'key'
  let opening: Promise<{ db: IDBDatabase; key: CryptoKey }> | undefined
  const items = (db: IDBDatabase, mode: IDBTransactionMode) => db.transaction('items', mode).objectStore('items')

  const open = async () => {
    const request = indexedDB.open('secure-store', 1)
    request.onupgradeneeded = () => request.result.createObjectStore('items')
    const db = await answerOf(request)
    // the browser closes it when the user deletes the app's data
    db.onclose = () => {
      opening = undefined
    }
    // Safari keeps a page that is left in the middle of a change, and with it whoever wants to change something next.
    const kept = (await answerOf(items(db, 'readonly').get(KEY))) as CryptoKey | undefined
    if (kept) return { db, key: kept }
    const fresh = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt'])
    // Two tabs may start together: the first to write sets the key, the other takes it over.
    const store = items(db, 'readwrite')
    const known = (await answerOf(store.get(KEY))) as CryptoKey | undefined
    if (!known) await answerOf(store.put(fresh, KEY))
    return { db, key: known ?? fresh }
  }
  const ready = () => {
    opening ??= open().catch((error) => {
      opening = undefined
      throw error
    })
    return opening
  }
  return {
    async read(name) {
      const { db, key } = await ready()
      const sealed = (await answerOf(items(db, 'readonly').get(`item:${name}`))) as Sealed | undefined
      if (!sealed) return undefined
      return new TextDecoder().decode(await crypto.subtle.decrypt({ name: 'AES-GCM', iv: sealed.iv }, key, sealed.data))
    },
    async write(name, value) {
      const { db, key } = await ready()
      const iv = crypto.getRandomValues(new Uint8Array(12))
      const data = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, new TextEncoder().encode(value))
      await answerOf(items(db, 'readwrite').put({ iv, data } satisfies Sealed, `item:${name}`))
    },
    async remove(name) {
      const { db } = await ready()
      await answerOf(items(db, 'readwrite').delete(`item:${name}`))
    },
  }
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
  // Tests run in Node, and a page without TLS has no keys: then nothing outlives the app.
  return typeof indexedDB === 'undefined' || !globalThis.crypto?.subtle ? memoryStore() : orMemory(browserStore())
}

export const secureStore: SecureStore = chooseStore()
