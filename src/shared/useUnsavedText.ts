import { useState } from 'react'
import { createRestoredWork, type RestoredWork } from './restoredWork'
import { unsavedTexts } from './unsavedTexts'

/**
 * The text of a field, which is stored while the user types. If the sheet is closed too soon, the text is there again
 * at its next opening. `restored` is for a `RestoredNotice`, in case it replaces a saved text.
 */
export function useUnsavedText(
  place: string,
  saved = '',
): [text: string, write: (text: string) => void, restored: RestoredWork] {
  const [text, setText] = useState(() => unsavedTexts.read(place) ?? saved)
  const write = (next: string) => {
    setText(next)
    if (next === saved) unsavedTexts.drop(place)
    else unsavedTexts.keep(place, next)
  }
  const giveUp = () => {
    setText(saved)
    unsavedTexts.drop(place)
  }
  const [restored] = useState(() => createRestoredWork(saved && text !== saved ? giveUp : undefined))
  return [text, write, restored]
}
