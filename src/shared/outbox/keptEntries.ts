import type { Prefs } from '@/platform/prefs'
import type { OutboxEntry } from './entry'

export type EntryStorage = Pick<Prefs, 'readText' | 'write' | 'remove' | 'keys'>

/** One user's entries on the device. Each has a key of its own: two tabs never write over each other's. */
export function keepEntries(storage: EntryStorage, owner: Promise<string>) {
  const prefix = owner.then((user) => `outbox_v1:${user}:`)
  return {
    /** As it stands by then: a page may have taken the words already, and no other tab must see them. */
    async note(id: string, read: () => OutboxEntry | undefined): Promise<void> {
      const key = (await prefix) + id
      const entry = read()
      if (entry) await storage.write(key, JSON.stringify(entry)).catch(console.error)
      else await storage.remove(key)
    },

    async readAll(isForgotten: (entry: OutboxEntry) => boolean): Promise<OutboxEntry[]> {
      const all: OutboxEntry[] = []
      for (const key of await storage.keys(await prefix)) {
        const text = await storage.readText(key)
        // gone meanwhile, or it can't be read just now
        if (text === undefined) continue
        const entry = parseEntry(text)
        if (entry && !isForgotten(entry)) all.push(entry)
        else await storage.remove(key)
      }
      return all
    },
  }
}

function parseEntry(text: string): OutboxEntry | undefined {
  try {
    const entry: OutboxEntry = JSON.parse(text)
    // earlier versions kept none
    return { ...entry, order: entry.order ?? entry.at }
  } catch {
    return undefined
  }
}
