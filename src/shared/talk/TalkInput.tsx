import type { MouseEvent, ReactNode, Ref } from 'react'
import { type StateHolder, useHolder } from '@/core/holders'
import { type TextField, TextInput, type TextInputProps } from '@/ui/form/TextInput'
import styles from './TalkInput.module.css'

interface TalkInputProps
  extends Pick<
    TextInputProps,
    'hint' | 'label' | 'maxLength' | 'maxLines' | 'disabled' | 'readOnly' | 'onFocus' | 'testId'
  > {
  text: StateHolder<string>
  /** The keyboard's enter key sends. Without this it begins a new line. */
  onSendKey?: () => void
  /** Buttons before and after the field. Tapping them doesn't close the keyboard. */
  before?: ReactNode
  children?: ReactNode
  className?: string
  fieldClassName?: string
  /** The field itself. */
  ref?: Ref<TextField>
}

/** The input of a conversation, without styles of its own. */
export function TalkInput(props: TalkInputProps) {
  const { text, onSendKey, before, children, className, fieldClassName, maxLines = 5, ref, ...field } = props
  // otherwise the keyboard would close and open again
  const keepFocus = (event: MouseEvent) => {
    if (!(event.target as Element).matches('textarea, input')) event.preventDefault()
  }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps the focus where it is
    <div className={className} onMouseDown={keepFocus}>
      {before}
      <TextInput
        {...field}
        ref={ref}
        value={useHolder(text)}
        onChange={text.set}
        maxLines={maxLines}
        onSubmit={onSendKey}
        enterKeyHint={onSendKey && 'send'}
        className={`${styles.field} ${fieldClassName ?? ''}`}
      />
      {children}
    </div>
  )
}
