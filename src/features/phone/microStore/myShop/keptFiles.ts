import { newRequestId } from '@/core/api'
import { perUser } from '@/core/perUser'
import { openFileShelf } from '@/platform/fileShelf'

const shelf = openFileShelf('unsaved_files', 'files')

export function createKeptFiles() {
  const names = new WeakMap<File, string>()
  /** Where the device keeps none, they last as long as the app, and nobody need know. */
  const held = new Map<string, File>()
  return {
    /** Answers its name. */
    keep(file: File): string {
      const name = names.get(file) ?? newRequestId()
      if (held.has(name)) return name
      names.set(file, name)
      held.set(name, file)
      shelf.put(name, file).catch(() => {})
      return name
    },
    async find(name: string): Promise<File | undefined> {
      const file = held.get(name) ?? (await shelf.find(name).catch(() => undefined))
      if (!file) return undefined
      names.set(file, name)
      held.set(name, file)
      return file
    },
    drop(name: string) {
      held.delete(name)
      shelf.remove(name).catch(() => {})
    },
  }
}

/** Files of forms that aren't saved yet: preferences have room for words only, which call them by these names. */
export const keptFiles = perUser(createKeptFiles)
