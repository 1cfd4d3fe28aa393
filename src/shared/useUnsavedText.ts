import { useState } from 'react'
import { unsavedTexts } from './unsavedTexts'

/** The text of a field, kept as it is typed: whoever closes its sheet too soon finds it there again. */
export function useUnsavedText(place: string, first = ''): [text: string, write: (text: string) => void] {
  const [text, setText] = useState(() => unsavedTexts.read(place) ?? first)
  const write = (next: string) => {
    setText(next)
    unsavedTexts.keep(place, next)
  }
  return [text, write]
}
