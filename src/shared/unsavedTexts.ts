import { textOf } from '@/core/json'
import { perUser } from '@/core/perUser'
import { session } from '@/core/session'
import { createKeptDrafts } from './keptDrafts'

export function createUnsavedTexts() {
  const texts = createKeptDrafts('unsaved_texts_v1', textOf)
  return {
    /** Resolves when the texts are loaded. Pages that are opened by a reload must wait for this, sheets needn't. */
    ready: texts.ready,
    read: texts.get,
    keep: (place: string, text: string) => texts.set(place, text),
    drop: (place: string) => texts.set(place),
    /** For a sign-out. */
    clear: texts.clear,
  }
}

/**
 * Text that was typed into a sheet or page and not saved, for its next opening: it was closed too soon, saving failed,
 * or the app ended. `place` is the name of the field.
 */
export const unsavedTexts = perUser(createUnsavedTexts)

const load = () => void unsavedTexts.ready()
load()
session.onUserChange((userId) => userId && load())
