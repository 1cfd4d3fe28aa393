import { createStore, del, get, keys, set } from 'idb-keyval'

/** What lies there: a private tab of Safari stores bytes, but no files. */
interface Packed {
  readonly bytes: ArrayBuffer
  readonly fileName: string
  readonly type: string
}

/** Files that stay on the device, each under a name. Preferences are too small for them, and other stores want https. */
export function openFileShelf(database: string, shelf: string) {
  let store: ReturnType<typeof createStore> | undefined
  const open = () => {
    store ??= createStore(database, shelf)
    return store
  }
  /** Reading a file takes a while: it must not come to lie there after its removal. */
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
        const packed: Packed = { bytes: await file.arrayBuffer(), fileName, type: file.type }
        await set(name, packed, open())
      }),
    async find(name: string): Promise<File | undefined> {
      const kept = await get<Packed | Blob>(name, open())
      // older versions of the app put the file itself there
      if (kept instanceof Blob) return kept instanceof File ? kept : new File([kept], name, { type: kept.type })
      return kept && new File([kept.bytes], kept.fileName, { type: kept.type })
    },
    names: async () => keys<string>(open()),
    remove: (name: string) => inTurn(() => del(name, open())),
  }
}
