import { devicePrefs } from '@/platform/prefs'
import { takeTextPlace } from '@/shared/keptPlace'

/** Where one tab keeps what is being typed in a chat. */
export interface DraftSlot {
  readonly key: string
  /** What was left there. */
  readonly text: string
  release(): void
}

const readDraft = async (key: string) => (await devicePrefs.readText(key)) ?? ''

const taken = new Map<string, { readonly slot: ReturnType<typeof takeTextPlace>; pages: number }>()

/**
 * Two tabs with the same chat would otherwise write over each other's words. Within a tab a chat may be opened again
 * before the last one has let go: they share their place.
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
