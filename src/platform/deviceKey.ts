export interface Sealed {
  iv: Uint8Array<ArrayBuffer>
  data: ArrayBuffer
}

const answerOf = <T>(request: IDBRequest<T>) =>
  new Promise<T>((ok, fail) => {
    request.onsuccess = () => ok(request.result)
    request.onerror = () => fail(request.error)
  })

const KEY = 'key'
let opening: Promise<{ db: IDBDatabase; key: CryptoKey }> | undefined

export const readItem = (db: IDBDatabase, name: string): Promise<unknown> =>
  answerOf(db.transaction('items', 'readonly').objectStore('items').get(name))

/** Resolves when the change is stored. When the device is full, this fails only at the end of the transaction. */
export const changeItems = (db: IDBDatabase, change: (items: IDBObjectStore) => void) =>
  new Promise<void>((ok, fail) => {
    const transaction = db.transaction('items', 'readwrite')
    transaction.oncomplete = () => ok()
    transaction.onabort = () => fail(transaction.error)
    change(transaction.objectStore('items'))
  })

async function open() {
  const request = indexedDB.open('secure-store', 1)
  request.onupgradeneeded = () => request.result.createObjectStore('items')
  const db = await answerOf(request)
  // the browser closes it when the user deletes the app's data
  db.onclose = () => {
    opening = undefined
  }
  // Only write when it's needed: Safari holds a page that is left during a write transaction, and all further writes
  // then wait for it.
  const kept = (await readItem(db, KEY)) as CryptoKey | undefined
  if (kept) return { db, key: kept }
  let key = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt'])
  // Two tabs may start at the same time. The first to write sets the key, and the other uses it.
  await changeItems(db, (items) => {
    const known: IDBRequest<CryptoKey | undefined> = items.get(KEY)
    known.onsuccess = () => {
      if (known.result) key = known.result
      else items.put(key, KEY)
    }
  })
  return { db, key }
}

/** The browser's key for this app. Scripts can use it but not read it. */
export function openDeviceKey() {
  opening ??= open().catch((error) => {
    opening = undefined
    throw error
  })
  return opening
}

/** False in Node, where tests run, and on pages without TLS. */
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
