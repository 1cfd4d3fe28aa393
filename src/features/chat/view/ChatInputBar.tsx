import { type MouseEvent, type Ref, useImperativeHandle, useRef } from 'react'
import type { StateHolder } from '@/core/holders'
import { useHolder } from '@/core/holders'
import { TextInput } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import styles from './ChatInputBar.module.css'

export interface ChatInputHandle {
  focus(): void
  blur(): void
}

interface ChatInputBarProps {
  text: StateHolder<string>
  agentName: string
  /** A reply is being written: the text stays, and waits to be sent. */
  busy: boolean
  /** The text is about to go out. */
  preparing: boolean
  onSend: () => void
  onFocus?: () => void
  /** The two panels below the bar. Without an action their buttons are left out. */
  onInspiration?: () => void
  inspirationOpen?: boolean
  onTools?: () => void
  toolsOpen?: boolean
  ref?: Ref<ChatInputHandle>
}

/** The buttons leave the focus in the field: the keyboard would go down and come up again. */
const keepFocus = (event: MouseEvent) => event.preventDefault()

export function ChatInputBar(props: ChatInputBarProps) {
  const { text, agentName, busy, preparing, onSend, onFocus, ref } = props
  const { onInspiration, inspirationOpen, onTools, toolsOpen } = props
  const value = useHolder(text)
  const hasText = value.trim() !== ''
  const field = useRef<HTMLTextAreaElement & HTMLInputElement>(null)
  const wasUsed = useRef(false)
  useImperativeHandle(ref, () => ({ focus: () => field.current?.focus(), blur: () => field.current?.blur() }), [])

  const insertBrackets = () => {
    const element = field.current
    if (!element) return
    const { selectionStart, selectionEnd, selectionDirection } = element
    const start = selectionDirection === 'backward' ? selectionEnd : selectionStart
    const at = wasUsed.current ? start : value.length
    element.focus()
    // through the browser, so that it can be undone like typing
    element.setSelectionRange(at, at)
    if (!document.execCommand('insertText', false, '（）')) text.set(`${value.slice(0, at)}（）${value.slice(at)}`)
    element.setSelectionRange(at + 1, at + 1)
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps the focus where it is
    <div
      className={styles.bar}
      data-below-snacks
      onMouseDown={(event) => event.target !== field.current && keepFocus(event)}
    >
      {onInspiration && (
        <button
          type="button"
          className={styles.round}
          data-lit={inspirationOpen ? '' : undefined}
          aria-label="灵感"
          aria-expanded={inspirationOpen}
          onClick={() => onInspiration()}
        >
          <Icon name="lightbulb" size={18} />
        </button>
      )}
      <button type="button" className={styles.round} aria-label="插入动作括号" onClick={insertBrackets}>
        ()
      </button>
      <TextInput
        ref={field}
        value={value}
        onChange={text.set}
        hint={`和${agentName}说点什么…`}
        label="消息"
        maxLines={5}
        className={styles.field}
        testId="chat-input"
        onFocus={() => {
          wasUsed.current = true
          onFocus?.()
        }}
      />
      {hasText || !onTools ? (
        <button
          key="send"
          type="button"
          className={`${styles.last} ${styles.send}`}
          aria-label="发送"
          disabled={!hasText || busy}
          data-testid="send_btn"
          onClick={() => onSend()}
        >
          {preparing ? <Spinner size={19} color="currentColor" /> : <Icon name="send" size={19} />}
        </button>
      ) : (
        <button
          key="plus"
          type="button"
          className={`${styles.last} ${styles.plus}`}
          data-open={toolsOpen ? '' : undefined}
          aria-label="更多"
          aria-expanded={toolsOpen}
          data-testid="plus_btn"
          onClick={() => onTools()}
        >
          <Icon name="add" size={22} />
        </button>
      )}
    </div>
  )
}
