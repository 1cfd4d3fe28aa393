import { newRequestId } from '@/core/api'
import { asJsonObject } from '@/core/json'
import { openFileShelf } from '@/platform/fileShelf'

const shelf = openFileShelf('unsaved_files', 'files')

/**
 * Finds the names of files in a stored form. Text that users write can't look like this, because quotes are escaped.
 */
const namesIn = (text = ''): string[] => [...text.matchAll(/\{"file":"([^"\\]+)"\}/g)].map(([, name = '']) => name)

export function createKeptFiles() {
  const names = new WeakMap<File, string>()
  /** The files by name, each until it is stored. If the device can't store files, they stay here until the app ends. */
  const known = new Map<string, File | undefined>()

  function keep(file: File): string {
    const name = names.get(file) ?? newRequestId()
    names.set(file, name)
    if (known.has(name)) return name
    known.set(name, file)
    shelf.put(name, file).then(
      () => known.has(name) && known.set(name, undefined),
      () => {},
    )
    return name
  }

  async function find(name: string): Promise<File | undefined> {
    const file = known.get(name) ?? (await shelf.find(name).catch(() => undefined))
    if (!file) return undefined
    names.set(file, name)
    if (!known.has(name)) known.set(name, undefined)
    return file
  }

  return {
    /**
     * Writes a form with its files as JSON. The files are stored on the device, and the text contains their names. A
     * file always gets the same name.
     */
    writeWithFiles: (value: unknown): string =>
      JSON.stringify(value, (_, part) => (part instanceof File ? { file: keep(part) } : part)),

    /** Reads the text of `writeWithFiles`. Files that no longer exist are left out. */
    async readWithFiles(text: string): Promise<unknown> {
      const found = await Promise.all(namesIn(text).map(async (name) => [name, await find(name)] as const))
      const files = new Map<unknown, File | undefined>(found)
      return JSON.parse(text, (_, part) => {
        const name = asJsonObject(part)?.file
        return files.has(name) ? files.get(name) : part
      })
    },

    /** Removes the files that were in `before` and aren't in `now`. `keptWork` calls this after each change. */
    dropFiles(before: string | undefined, now?: string): void {
      const wanted = namesIn(now)
      for (const name of namesIn(before)) {
        if (wanted.includes(name)) continue
        known.delete(name)
        shelf.remove(name).catch(() => {})
      }
    },
  }
}

export const { writeWithFiles, readWithFiles, dropFiles } = createKeptFiles()
