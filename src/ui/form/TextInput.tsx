import type { ClipboardEvent, CSSProperties, HTMLAttributes, KeyboardEvent, Ref } from 'react'
import { useMemo } from 'react'
import { showToast } from '../feedback'
import { GraphemeLimitFormatter, type TextInputFormatter } from './formatters'
import { GrowingField } from './GrowingField'
import styles from './TextInput.module.css'
import { useTextEdit } from './useTextEdit'

/** The type for refs: a single line is an input, several lines are a textarea. */
export type TextField = HTMLInputElement & HTMLTextAreaElement

export interface TextInputProps {
  value: string
  onChange: (text: string) => void
  hint?: string
  /** counts visible characters: an emoji is one */
  maxLength?: number
  /** the height in lines when empty */
  minLines?: number
  /** the maximum height in lines; 1 is a single-line field */
  maxLines?: number
  formatters?: readonly TextInputFormatter[]
  /** for searching while typing: `onChange` isn't called for half-typed pinyin, which would find nothing */
  wholeWords?: boolean
  /** called for the enter key, which then makes no line breaks */
  onSubmit?: () => void
  enterKeyHint?: 'done' | 'go' | 'next' | 'search' | 'send'
  type?: 'text' | 'password' | 'tel' | 'url'
  inputMode?: HTMLAttributes<HTMLElement>['inputMode']
  autoComplete?: string
  autoFocus?: boolean
  disabled?: boolean
  readOnly?: boolean
  invalid?: boolean
  onFocus?: () => void
  onBlur?: () => void
  id?: string
  /** for screen readers, if there is no visible label */
  label?: string
  className?: string
  style?: CSSProperties
  testId?: string
  ref?: Ref<TextField>
}

/** A text field without styles of its own. It grows with its text. */
export function TextInput(props: TextInputProps) {
  const { value, onChange, hint, maxLength, formatters, onSubmit, label, invalid, testId } = props
  const { minLines = 1, maxLines = minLines < 2 ? 1 : minLines + 4, type = 'text', inputMode, className } = props
  const rules = useMemo(
    () => [...(formatters ?? []), ...(maxLength === undefined ? [] : [new GraphemeLimitFormatter(maxLength)])],
    [formatters, maxLength],
  )
  const common = {
    ...useTextEdit({ value, onChange, formatters: rules, wholeWords: props.wholeWords }),
    placeholder: hint,
    inputMode,
    enterKeyHint: props.enterKeyHint,
    autoComplete: props.autoComplete ?? 'off',
    autoFocus: props.autoFocus,
    disabled: props.disabled,
    readOnly: props.readOnly,
    onFocus: props.onFocus,
    onBlur: props.onBlur,
    id: props.id,
    ref: props.ref,
    'aria-label': label,
    'aria-invalid': invalid || undefined,
    'data-testid': testId,
  } as const

  // Input methods use the enter key to accept a word: that must not submit. In Safari the composition has already ended
  // by then, and only the key code shows it.
  const submit = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.nativeEvent.isComposing || event.keyCode === 229) return
    event.preventDefault()
    onSubmit?.()
  }
  if (maxLines === 1)
    return (
      <input
        {...common}
        type={type}
        className={`${styles.input} ${className ?? ''}`}
        style={props.style}
        onKeyDown={onSubmit && submit}
      />
    )
  /** Tells the user if a pasted text was cut off, because its end is often out of sight, or didn't fit at all. */
  const tellIfCut = ({ clipboardData, currentTarget: field }: ClipboardEvent<HTMLTextAreaElement>) => {
    const rest = field.value.slice(0, field.selectionStart) + field.value.slice(field.selectionEnd)
    const pasted = rest + clipboardData.getData('text')
    const told = rules.map((rule) => rule.explainCut?.(pasted)).find(Boolean)
    if (told) showToast(told, { long: true })
  }
  return (
    <GrowingField
      {...common}
      onPaste={tellIfCut}
      onKeyDown={onSubmit && submit}
      rows={minLines}
      className={`${styles.input} ${styles.lines} ${className ?? ''}`}
      style={{ ...props.style, '--min-lines': minLines, '--max-lines': maxLines } as CSSProperties}
    />
  )
}
