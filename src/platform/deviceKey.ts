export interface Sealed {
  iv: Uint8Array<ArrayBuffer>
  data: ArrayBuffer
}

export const answerOf = <T>(request: IDBRequest<T>) =>
  new Promise<T>((ok, fail) => {
    request.onsuccess = () => ok(request.result)
    request.onerror = () => fail(request.error)
  })

const KEY = 'key'
let opening: Promise<{ db: IDBDatabase; key: CryptoKey }> | undefined

export const itemsOf = (db: IDBDatabase, mode: IDBTransactionMode) => db.transaction('items', mode).objectStore('items')

async function open() {
  const request = indexedDB.open('secure-store', 1)
  request.onupgradeneeded = () => request.result.createObjectStore('items')
  const db = await answerOf(request)
  // the browser closes it when the user deletes the app's data
  db.onclose = () => {
    opening = undefined
  }
  // Safari keeps a page that is left in the middle of a change, and with it whoever wants to change something next.
  const kept = (await answerOf(itemsOf(db, 'readonly').get(KEY))) as CryptoKey | undefined
  if (kept) return { db, key: kept }
  const fresh = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt'])
  // Two tabs may start together: the first to write sets the key, the other takes it over.
  const store = itemsOf(db, 'readwrite')
  const known = (await answerOf(store.get(KEY))) as CryptoKey | undefined
  if (!known) await answerOf(store.put(fresh, KEY))
  return { db, key: known ?? fresh }
}

/** The key that this browser keeps for the app: scripts can use it, but never take it out. */
export function openDeviceKey() {
  opening ??= open().catch((error) => {
    opening = undefined
    throw error
  })
  return opening
}

/** Tests run in Node, and a page without TLS has no keys. */
export const hasDeviceKey = (): boolean => typeof indexedDB !== 'undefined' && globalThis.crypto?.subtle !== undefined

export async function seal(bytes: BufferSource): Promise<Sealed> {
  const { key } = await openDeviceKey()
  const iv = crypto.getRandomValues(new Uint8Array(12))
  return { iv, data: await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, bytes) }
}

export async function unseal({ iv, data }: Sealed): Promise<ArrayBuffer> {
  const { key } = await openDeviceKey()
  return crypto.subtle.decrypt({ name: 'AES-GCM', iv }, key, data)
}
