import { createStore, del, get, keys, set } from 'idb-keyval'
import { hasDeviceKey, type Sealed, seal, unseal } from './deviceKey'

/** How a file is stored. Safari's private tabs can't store files, only bytes. */
interface Packed {
  /** Not encrypted only where the browser has no keys. */
  readonly bytes: ArrayBuffer | Sealed
  readonly fileName: string
  readonly type: string
}

/**
 * Files that are stored on the device by name. Preferences are too small for them, and other kinds of storage need
 * https.
 */
export function openFileShelf(database: string, shelf: string) {
  let store: ReturnType<typeof createStore> | undefined
  const open = () => {
    store ??= createStore(database, shelf)
    return store
  }
  /** One action at a time: reading a file takes a while, and it must not be stored after it has been removed. */
  let last: Promise<unknown> = Promise.resolve()
  const inTurn = (act: () => Promise<void>): Promise<void> => {
    const done = last.then(act)
    last = done.catch(() => {})
    return done
  }
  return {
    put: (name: string, file: Blob) =>
      inTurn(async () => {
        const fileName = file instanceof File ? file.name : name
        const plain = await file.arrayBuffer()
        const bytes = hasDeviceKey() ? await seal(plain).catch(() => plain) : plain
        const packed: Packed = { bytes, fileName, type: file.type }
        await set(name, packed, open())
      }),
    async find(name: string): Promise<File | undefined> {
      const kept = await get<Packed | Blob>(name, open())
      // older versions of the app stored the file itself
      if (kept instanceof Blob) return kept instanceof File ? kept : new File([kept], name, { type: kept.type })
      if (!kept) return undefined
      const { bytes, fileName, type } = kept
      return new File([bytes instanceof ArrayBuffer ? bytes : await unseal(bytes)], fileName, { type })
    },
    names: async () => keys<string>(open()),
    remove: (name: string) => inTurn(() => del(name, open())),
  }
}
