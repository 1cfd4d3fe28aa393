import type { CSSProperties, HTMLAttributes, KeyboardEvent, Ref } from 'react'
import { useMemo } from 'react'
import { GraphemeLimitFormatter, type TextInputFormatter, WholeNumberFormatter } from './formatters'
import { GrowingField } from './GrowingField'
import styles from './TextInput.module.css'
import { useTextEdit } from './useTextEdit'

/** For a ref: a single line is an input, more are a textarea. */
export type TextField = HTMLInputElement & HTMLTextAreaElement

export interface TextInputProps {
  value: string
  onChange: (text: string) => void
  hint?: string
  /** counted in characters as people see them */
  maxLength?: number
  /** how many lines it shows when empty */
  minLines?: number
  /** up to how many lines it grows; 1 makes a single line */
  maxLines?: number
  /** a whole number with an optional minus */
  numeric?: boolean
  formatters?: readonly TextInputFormatter[]
  /** for a search that follows the typing: half a pinyin word finds nothing, so it isn't told */
  wholeWords?: boolean
  /** the key at the keyboard's corner; a field of several lines then takes no line breaks from it */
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
  /** its name for screen readers where no label stands beside it */
  label?: string
  className?: string
  style?: CSSProperties
  testId?: string
  ref?: Ref<TextField>
}

/** A text field without a look of its own. It grows with its text. */
export function TextInput(props: TextInputProps) {
  const { value, onChange, hint, maxLength, numeric, formatters, onSubmit, label, invalid, testId } = props
  const { minLines = 1, maxLines = minLines < 2 ? 1 : minLines + 4, type = 'text', inputMode, className } = props
  const rules = useMemo(
    () => [
      ...(numeric ? [new WholeNumberFormatter()] : []),
      ...(formatters ?? []),
      ...(maxLength === undefined ? [] : [new GraphemeLimitFormatter(maxLength)]),
    ],
    [numeric, formatters, maxLength],
  )
  const common = {
    ...useTextEdit({ value, onChange, formatters: rules, wholeWords: props.wholeWords }),
    placeholder: hint,
    inputMode: numeric ? 'numeric' : inputMode,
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

  // An input method uses the enter key to accept a word. Safari has ended the word by then, and tells by the code alone.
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
  return (
    <GrowingField
      {...common}
      onKeyDown={onSubmit && submit}
      rows={minLines}
      className={`${styles.input} ${styles.lines} ${className ?? ''}`}
      style={{ ...props.style, '--min-lines': minLines, '--max-lines': maxLines } as CSSProperties}
    />
  )
}
