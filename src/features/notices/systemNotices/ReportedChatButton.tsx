/*
 * Looks up the chat with a reported agent when tapped, then either hands its location to the
 * parent or shows a hint below the button. The parent decides how to navigate, so this component
 * doesn't have to know that it sits in a sheet.
 */
import { useState } from 'react'
import type { AppTarget } from '@/core/router'
import { haptic } from '@/platform/phone'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import { findReportedChat } from './reportedChat'
import styles from './SystemNoticeDetailSheet.module.css'

interface ReportedChatButtonProps {
  agentId: string
  onFound: (...target: AppTarget) => void
}

/** Opens the chat with an agent that the user has reported. */
export function ReportedChatButton({ agentId, onFound }: ReportedChatButtonProps) {
  const [isLoading, setLoading] = useState(false)
  const [hint, setHint] = useState<string>()
  async function open() {
    haptic()
    setLoading(true)
    // Removes the hint of an earlier attempt, so that it doesn't stand next to the spinner.
    setHint(undefined)
    const chat = await findReportedChat(agentId)
    setLoading(false)
    // The answer holds either `hint` or `opens`, and the `in` check tells them apart for
    // TypeScript too.
    if ('hint' in chat) setHint(chat.hint)
    else onFound(...chat.opens)
  }
  return (
    <>
      <button
        type="button"
        className={styles.wayOn}
        disabled={isLoading}
        aria-busy={isLoading}
        data-testid="system-notice-open-delisted-chat"
        onClick={open}
      >
        {isLoading ? <Spinner size={18} /> : <Icon name="chat_bubble_outline" size={18} />}
        查看聊天记录
      </button>
      {hint && (
        <p className={styles.hint} role="status" data-testid="system-notice-delisted-chat-hint">
          {hint}
        </p>
      )}
    </>
  )
}
