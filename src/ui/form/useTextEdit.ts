import { type ChangeEvent, type CompositionEvent, useLayoutEffect, useReducer, useRef, useState } from 'react'
import { applyFormatters, type TextInputFormatter } from './formatters'

type Field = HTMLInputElement | HTMLTextAreaElement

export interface TextEdit {
  readonly value: string
  /** Called with every new text, after the formatters. */
  readonly onChange: (text: string) => void
  readonly formatters?: readonly TextInputFormatter[]
  /** `onChange` isn't called while a word is being composed. */
  readonly wholeWords?: boolean
}

/** The state while an input method composes a word. */
interface Draft {
  readonly shown: string
  /** The text last given to `onChange`. */
  readonly told: string
  /** The lines above the word; empty if there are also lines below it. */
  readonly above: string
}

/**
 * Props for an `<input>` or `<textarea>` whose text is stored by the caller. While an input method composes a word, the
 * field's own text isn't touched, because that would break the word. The caller gets the formatted text.
 */
export function useTextEdit({ value, onChange, formatters = [], wholeWords = false }: TextEdit) {
  const [draft, setDraft] = useState<Draft>()
  const start = useRef<string | undefined>(undefined)
  /** The last text from this field, and the text that it was given before that. */
  const written = useRef<string | undefined>(undefined)
  const stored = useRef(value)

  // React subscribes to the caller's holders some time after the first render. What the user types before that would be
  // overwritten. Rendering again makes React subscribe at once.
  const [, drawAgain] = useReducer((drawings: number) => drawings + 1, 0)
  useLayoutEffect(drawAgain, [])

  // If the caller changes the lines above meanwhile, for example to restore text that couldn't be sent, this shows when
  // the word is finished.
  const { above = '', told = '' } = draft ?? {}
  const line = told.slice(above.length)
  const isKept = value === told || (value !== '' && `\n${value}`.endsWith(`\n${line}`))
  const isComposing = draft !== undefined && isKept
  const linesAbove = isComposing ? value.slice(0, value.length - line.length) : above
  const withNews = (text: string) => linesAbove + text.slice(above.length)
  if (draft && !isComposing) setDraft(undefined)

  const format = (field: Field, before: string) => {
    if (before !== written.current) stored.current = before
    const edit = { text: field.value, caret: field.selectionStart ?? field.value.length }
    return applyFormatters(before, edit, formatters, stored.current)
  }

  /** Writes a corrected text into the field at once. React would do that later and lose the position of the caret. */
  const settle = (field: Field, before: string) => {
    const edit = format(field, before)
    const text = withNews(edit.text)
    written.current = text
    const caret = linesAbove.length - above.length + edit.caret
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
      // replacing the text from outside ends the composition without an event
      if (!(event.nativeEvent as InputEvent).isComposing) start.current = undefined
      if (start.current === undefined) {
        settle(field, value)
        return
      }
      const next = wholeWords ? value : format(field, start.current).text
      const isLastLine = !field.value.includes('\n', field.selectionStart ?? 0)
      setDraft({ shown: field.value, told: next, above: isLastLine ? next.slice(0, next.lastIndexOf('\n') + 1) : '' })
      if (withNews(next) !== value) onChange(withNews(next))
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
