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
  /** The keyboard's own key sends; without it that key begins a new line. */
  onSendKey?: () => void
  /** Buttons in front of the field, and behind it. A tap on one leaves the keyboard where it is. */
  before?: ReactNode
  children?: ReactNode
  className?: string
  fieldClassName?: string
  /** The field itself, to be focused or left. */
  ref?: Ref<TextField>
}

/** Where the user writes. It has no look of its own. */
export function TalkInput(props: TalkInputProps) {
  const { text, onSendKey, before, children, className, fieldClassName, maxLines = 5, ref, ...field } = props
  // else the keyboard would go down and come up again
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
