/*
 * The bar in which a chat message is written, with buttons for suggestions, brackets and tools
 * around the shared text input. The text lives in a holder of the caller, so it can also be
 * changed from outside. The last button depends on it: blank text offers the tools, anything else
 * can be sent.
 */
import { type Ref, useImperativeHandle, useRef } from 'react'
import { type StateHolder, useHolder } from '@/core/holders'
import { TalkInput } from '@/shared/talk/TalkInput'
import type { TextField } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import styles from './ChatInputBar.module.css'

interface ChatInputBarProps {
  text: StateHolder<string>
  agentName: string
  /** A reply is being written. The text can be edited, but not sent. */
  busy: boolean
  /** The text is about to be sent. */
  preparing: boolean
  onSend: () => void
  onFocus?: () => void
  /** Opens or closes a panel below the bar. Without `onInspiration` or `onTools`, the button for it is left out. */
  onInspiration?: () => void
  inspirationOpen?: boolean
  onTools?: () => void
  toolsOpen?: boolean
  ref?: Ref<TextField>
}

export function ChatInputBar(props: ChatInputBarProps) {
  const { text, agentName, busy, preparing, onSend, onFocus, ref } = props
  const { onInspiration, inspirationOpen, onTools, toolsOpen } = props
  const value = useHolder(text)
  // Spaces and line breaks alone don't count as text.
  const hasText = value.trim() !== ''
  const field = useRef<TextField>(null)
  // Whether the field has ever had the focus, and with it a cursor that the user has placed.
  const wasUsed = useRef(false)
  // The bar needs the field for itself, so the caller's ref is filled from its own.
  useImperativeHandle(ref, () => field.current as TextField, [])

  // Puts a pair of brackets into the text and the cursor between them. With "你好" and the cursor at
  // 2, the text becomes "你好（）" and the cursor stands at 3.
  const insertBrackets = () => {
    const element = field.current
    if (!element) return
    const { selectionStart, selectionEnd, selectionDirection } = element
    // The end at which the selection was begun. Selected text isn't replaced, because the
    // selection is collapsed to this point.
    const start = selectionDirection === 'backward' ? selectionEnd : selectionStart
    // Before the first focus the cursor position means nothing, so the brackets go to the end.
    const at = wasUsed.current ? start : value.length
    element.focus()
    // let the browser insert them, so that the user can undo it
    element.setSelectionRange(at, at)
    // `execCommand` returns false if the browser doesn't insert anything. The text is then set
    // directly.
    if (!document.execCommand('insertText', false, '（）')) text.set(`${value.slice(0, at)}（）${value.slice(at)}`)
    element.setSelectionRange(at + 1, at + 1)
  }

  const buttons = (
    <>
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
    </>
  )
  // Without `onTools` the send button stays even when the text is blank, but is disabled.
  return (
    <TalkInput
      ref={field}
      text={text}
      hint={`和${agentName}说点什么…`}
      label="消息"
      maxLines={4}
      className={styles.bar}
      fieldClassName={styles.field}
      testId="chat-input"
      onFocus={() => {
        // Also set by the focus call in `insertBrackets`, so later brackets follow the cursor.
        wasUsed.current = true
        onFocus?.()
      }}
      before={buttons}
    >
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
    </TalkInput>
  )
}
