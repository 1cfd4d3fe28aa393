import { devicePrefs } from '@/platform/prefs'
import { takeTextPlace } from '@/shared/keptPlace'

/** The place where one tab stores the draft of a chat. */
export interface DraftSlot {
  readonly key: string
  /** The draft that was left there. */
  readonly text: string
  release(): void
}

const readDraft = async (key: string) => (await devicePrefs.readText(key)) ?? ''

const taken = new Map<string, { readonly slot: ReturnType<typeof takeTextPlace>; pages: number }>()

/**
 * Two tabs with the same chat would overwrite each other's drafts, so each has its own place. Within a tab, a chat can
 * be opened again before the last page has released its place. Then they share it.
 */
export async function openDraftSlot(key: string): Promise<DraftSlot> {
  const shared = taken.get(key) ?? { slot: takeTextPlace(devicePrefs, key), pages: 0 }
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
