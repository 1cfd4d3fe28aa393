import { createStore, del, get, set } from 'idb-keyval'
import { newRequestId } from '@/core/api'
import { perUser } from '@/core/perUser'

const openShelf = () => createStore('unsaved_files', 'files')

export function createKeptFiles() {
  const names = new WeakMap<File, string>()
  /** Where the device keeps none, they last as long as the app. */
  const held = new Map<string, File>()
  let shelf: ReturnType<typeof openShelf> | undefined
  async function reach<T>(act: (shelf: ReturnType<typeof openShelf>) => Promise<T>): Promise<T | undefined> {
    try {
      shelf ??= openShelf()
      return await act(shelf)
    } catch {
      return undefined
    }
  }
  return {
    /** Answers its name. */
    keep(file: File): string {
      const name = names.get(file) ?? newRequestId()
      if (held.has(name)) return name
      names.set(file, name)
      held.set(name, file)
      void reach((shelf) => set(name, file, shelf))
      return name
    },
    async find(name: string): Promise<File | undefined> {
      const file = held.get(name) ?? (await reach((shelf) => get<File>(name, shelf)))
      if (!file) return undefined
      names.set(file, name)
      held.set(name, file)
      return file
    },
    drop(name: string) {
      held.delete(name)
      void reach((shelf) => del(name, shelf))
    },
  }
}

/** Files of forms that aren't saved yet: preferences have room for words only, which call them by these names. */
export const keptFiles = perUser(createKeptFiles)
