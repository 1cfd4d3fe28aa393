import { type MouseEvent, type ReactNode, type Ref, useRef } from 'react'
import { type StateHolder, useHolder } from '@/core/holders'
import { type TextField, TextInput, type TextInputProps } from '@/ui/form/TextInput'
import styles from './TalkInput.module.css'

/** Two taps within this time and distance are a double tap, even a slow one. */
const [SECOND_TAP_MS, SECOND_TAP_PIXELS] = [500, 24]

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
  const lastTap = useRef({ at: 0, x: 0, y: 0, hadText: false })
  /** After sending, another button is in the same place. The second tap of a double tap must not press it. */
  const skipSecondTap = (event: MouseEvent) => {
    const { at, x, y, hadText } = lastTap.current
    const { timeStamp, clientX, clientY } = event
    const hasText = text.get().trim() !== ''
    const isSecond = timeStamp - at < SECOND_TAP_MS && Math.hypot(clientX - x, clientY - y) < SECOND_TAP_PIXELS
    if (isSecond && hadText && !hasText) event.stopPropagation()
    lastTap.current = { at: timeStamp, x: clientX, y: clientY, hadText: hasText }
  }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps the focus where it is
    <div className={className} onMouseDown={keepFocus} onClickCapture={skipSecondTap}>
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
