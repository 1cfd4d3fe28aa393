import { devicePrefs } from '@/platform/prefs'
import { holdName, knowsOtherTabs } from '@/platform/tabLock'

/** So many tabs can have the same chat open, each with words of its own. */
const MOST_SLOTS = 9

/** Where one tab keeps what is being typed in a chat. */
export interface DraftSlot {
  readonly key: string
  /** What was left there. */
  readonly text: string
  release(): void
}

const readDraft = async (key: string) => (await devicePrefs.readText(key)) ?? ''

/** The first free slot is this tab's, and brings along what tabs that have closed left in the others. */
async function takeSlot(key: string): Promise<Omit<DraftSlot, 'text'>> {
  if (!knowsOtherTabs()) return { key, release() {} }
  let own: Omit<DraftSlot, 'text'> | undefined
  for (let number = 1; number <= MOST_SLOTS; number++) {
    const slot = number === 1 ? key : `${key}~${number}`
    const left = await readDraft(slot)
    if (own && !left) continue
    const release = await holdName(slot)
    if (!release) continue
    if (own) {
      await devicePrefs.write(own.key, [await readDraft(own.key), left].filter(Boolean).join('\n'))
      await devicePrefs.remove(slot)
      release()
    } else own = { key: slot, release }
  }
  return own ?? { key, release() {} }
}

const taken = new Map<string, { readonly slot: ReturnType<typeof takeSlot>; pages: number }>()

/**
 * For one page with this chat. Two tabs would otherwise write over each other's words; the pages of one tab share
 * theirs.
 */
export async function openDraftSlot(key: string): Promise<DraftSlot> {
  const shared = taken.get(key) ?? { slot: takeSlot(key), pages: 0 }
  taken.set(key, shared)
  shared.pages++
  const slot = await shared.slot
  return {
    key: slot.key,
    text: await readDraft(slot.key),
    release() {
      if (--shared.pages > 0) return
      taken.delete(key)
      slot.release()
    },
  }
}
