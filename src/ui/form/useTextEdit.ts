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

/** While a word is being composed. */
interface Draft {
  readonly shown: string
  /** What the caller has heard. */
  readonly told: string
  /** The lines above the word; empty when there are others below it. */
  readonly above: string
}

/**
 * Props of an `<input>` or `<textarea>` whose text the caller keeps. While an input method is composing, the field
 * shows what it writes untouched, or the half-written word would break; the caller hears the formatted text.
 */
export function useTextEdit({ value, onChange, formatters = [], wholeWords = false }: TextEdit) {
  const [draft, setDraft] = useState<Draft>()
  const start = useRef<string | undefined>(undefined)
  /** What was last written here, and what the field was given before that. */
  const written = useRef<string | undefined>(undefined)
  const stored = useRef(value)

  // React listens to the caller's holders only some time after it has drawn the field, and what is typed before that
  // would overwrite their news. A drawing that asks for another one makes it listen at once.
  const [, drawAgain] = useReducer((drawings: number) => drawings + 1, 0)
  useLayoutEffect(drawAgain, [])

  // What the caller does meanwhile to the lines above, such as giving back what failed, shows when the word is done.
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

  /** Writes a corrected text into the field at once: React would do it later and lose the caret's place. */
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
      // a text that was replaced from outside has ended the word without telling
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
