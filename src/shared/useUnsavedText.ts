import { useState } from 'react'
import { createRestoredWork, type RestoredWork } from './restoredWork'
import { unsavedTexts } from './unsavedTexts'

/**
 * The text of a field, kept as it is typed: whoever closes its sheet too soon finds it there again. Where it stands in
 * place of a saved one, `restored` is for the notice that says so.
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
