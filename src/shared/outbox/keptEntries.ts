import type { Prefs } from '@/platform/prefs'
import type { OutboxEntry } from './entry'

export type EntryStorage = Pick<Prefs, 'readText' | 'write' | 'remove' | 'keys'>

/** The stored entries of one user. Each has its own key, so that tabs don't overwrite each other's. */
export function keepEntries(storage: EntryStorage, owner: Promise<string>) {
  const prefix = owner.then((user) => `outbox_v1:${user}:`)
  return {
    /** Calls `read` only when it writes: if a page has taken the text by then, other tabs mustn't see it. */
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
        // another tab has removed it, or it can't be read at the moment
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
    // earlier versions stored no order
    return { ...entry, order: entry.order ?? entry.at }
  } catch {
    return undefined
  }
}
