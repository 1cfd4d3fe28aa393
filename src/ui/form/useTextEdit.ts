import { type ChangeEvent, type CompositionEvent, useLayoutEffect, useReducer, useRef, useState } from 'react'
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

  // React listens to the caller's holders only some time after it has drawn the field, and what is typed before that
  // would overwrite their news. A drawing that asks for another one makes it listen at once.
  const [, drawAgain] = useReducer((drawings: number) => drawings + 1, 0)
  useLayoutEffect(drawAgain, [])

  // Lines that the caller puts in front meanwhile, such as a message that failed, appear when the word is done.
  const isComposing = draft !== undefined && (value === draft.told || value.endsWith(`\n${draft.told}`))
  const linesInFront = isComposing ? value.slice(0, value.length - draft.told.length) : ''
  if (draft && !isComposing) setDraft(undefined)

  const format = (field: Field, before: string) =>
    applyFormatters(before, { text: field.value, caret: field.selectionStart ?? field.value.length }, formatters)

  /** Writes a corrected text into the field at once: React would do it later and lose the caret's place. */
  const settle = (field: Field, before: string) => {
    const edit = format(field, before)
    const text = linesInFront + edit.text
    const caret = linesInFront.length + edit.caret
    setDraft(undefined)
    if (text !== field.value) {
      field.value = text
      field.setSelectionRange(caret, caret)
    }
    if (text !== value) onChange(text)
  }

  return {
    value: isComposing ? draft.shown : value,
    onChange(event: ChangeEvent<Field>) {
      const field = event.currentTarget
      // a text that was replaced from outside has ended the word without telling
      if (!(event.nativeEvent as InputEvent).isComposing) start.current = undefined
      if (start.current === undefined) {
        settle(field, value)
        return
      }
      const told = wholeWords ? value : format(field, start.current).text
      setDraft({ shown: field.value, told })
      if (linesInFront + told !== value) onChange(linesInFront + told)
    },
    onCompositionStart() {
      start.current = value
    },
    onCompositionEnd(event: CompositionEvent<Field>) {
      const before = start.current ?? value
      start.current = undefined
      settle(event.currentTarget, before)
    },
  }
}
