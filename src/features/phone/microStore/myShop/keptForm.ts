import { stateHolder } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { createRestoredWork } from '@/shared/restoredWork'

/** What was filled in and hasn't come to the service yet, by what it is about. */
const forms = perUser(() => {
  const fields = new Map<string, unknown>()
  return {
    read: (key: string) => fields.get(key),
    keep: (key: string, value: unknown) => void fields.set(key, value),
    drop: (key: string) => void fields.delete(key),
  }
})

export const dropKeptForm = forms.drop

/**
 * The fields of a form in a sheet, which closes before it is saved: they stand there again at its next opening, until
 * they were saved or their author gives them up.
 */
export function createKeptForm<F extends object>(key: string, saved: F) {
  const kept = forms.read(key) as F | undefined
  const state = stateHolder(kept ?? saved)
  const restored = createRestoredWork()
  if (kept)
    restored.offer(() => {
      state.set(saved)
      forms.drop(key)
    })
  state.watch((fields) => forms.keep(key, fields))
  return { state, restored }
}
