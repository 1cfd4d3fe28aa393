import { textOf } from '@/core/json'
import { perUser } from '@/core/perUser'
import { session } from '@/core/session'
import { createKeptDrafts } from './keptDrafts'

export function createUnsavedTexts() {
  const texts = createKeptDrafts('unsaved_texts_v1', textOf)
  return {
    /** Settles when those of the last visit are there. A sheet opens long after that; a page that loads waits for it. */
    ready: texts.ready,
    read: texts.get,
    keep: (place: string, text: string) => texts.set(place, text),
    drop: (place: string) => texts.set(place),
    /** At a sign-out. */
    clear: texts.clear,
  }
}

/**
 * What was typed into a sheet or page and never saved, for when that is opened again: it was closed too soon, the saving
 * failed, or the app ended. `place` names the field among all others.
 */
export const unsavedTexts = perUser(createUnsavedTexts)

const load = () => void unsavedTexts.ready()
load()
session.onUserChange((userId) => userId && load())
