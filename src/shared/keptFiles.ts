import { newRequestId } from '@/core/api'
import { asJsonObject } from '@/core/json'
import { openFileShelf } from '@/platform/fileShelf'

const shelf = openFileShelf('unsaved_files', 'files')

/** How a text names a file. Nothing that people write looks like this: there the quotes are escaped. */
const namesIn = (text = ''): string[] => [...text.matchAll(/\{"file":"([^"\\]+)"\}/g)].map(([, name = '']) => name)

export function createKeptFiles() {
  const names = new WeakMap<File, string>()
  /** Each file until the shelf has it. Where the device keeps none, they last as long as the app, and nobody need know. */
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
     * The JSON of a form with the files that were picked in it: the device keeps them, and the text calls them by name.
     * The same files have the same names each time.
     */
    writeWithFiles: (value: unknown): string =>
      JSON.stringify(value, (_, part) => (part instanceof File ? { file: keep(part) } : part)),

    /** What `writeWithFiles` wrote. A file that is gone is left out. */
    async readWithFiles(text: string): Promise<unknown> {
      const found = await Promise.all(namesIn(text).map(async (name) => [name, await find(name)] as const))
      const files = new Map<unknown, File | undefined>(found)
      return JSON.parse(text, (_, part) => {
        const name = asJsonObject(part)?.file
        return files.has(name) ? files.get(name) : part
      })
    },

    /** Files last as long as a text that names them; `keptWork` sees to it. */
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
