import { type ChangeEvent, type CompositionEvent, useRef, useState } from 'react'
import { applyFormatters, type TextInputFormatter } from './formatters'

type Field = HTMLInputElement | HTMLTextAreaElement

export interface TextEdit {
  readonly value: string
  /** Called with every text that the field takes; it obeys the formatters at any time. */
  readonly onChange: (text: string) => void
  readonly formatters?: readonly TextInputFormatter[]
  /** The caller hears of a word only when it is accepted. */
  readonly wholeWords?: boolean
}

/**
 * Props of an `<input>` or `<textarea>` whose text the caller keeps. While an input method is composing, the field
 * shows what it writes untouched, or the half-written word would break; the caller hears the formatted text.
 */
export function useTextEdit({ value, onChange, formatters = [], wholeWords = false }: TextEdit) {
  const [draft, setDraft] = useState<{ shown: string; told: string }>()
  const start = useRef<string | undefined>(undefined)

  const format = (field: Field, before: string) =>
    applyFormatters(before, { text: field.value, caret: field.selectionStart ?? field.value.length }, formatters)

  /** Writes a corrected text into the field at once: React would do it later and lose the caret's place. */
  const settle = (field: Field, before: string) => {
    const edit = format(field, before)
    if (edit.text !== field.value) {
      field.value = edit.text
      field.setSelectionRange(edit.caret, edit.caret)
    }
    if (edit.text !== value) onChange(edit.text)
  }

  return {
    value: draft?.told === value ? draft.shown : value,
    onChange(event: ChangeEvent<Field>) {
      const field = event.currentTarget
      if (start.current === undefined) {
        settle(field, value)
        return
      }
      const told = wholeWords ? value : format(field, start.current).text
      setDraft({ shown: field.value, told })
      if (told !== value) onChange(told)
    },
    onCompositionStart() {
      start.current = value
    },
    onCompositionEnd(event: CompositionEvent<Field>) {
      const before = start.current ?? value
      start.current = undefined
      setDraft(undefined)
      settle(event.currentTarget, before)
    },
  }
}
