/*
 * Draws the waiting bubble with typing dots and uses the wait to load the Markdown reader.
 */
import { useEffect } from 'react'
import { ensureOpacity80 } from '@/shared/chatBubble/bubblePalette'
import { ChatTypingDots } from '@/ui/dots'
import { type ArgbColor, cssColor } from '@/ui/form/color'
import { loadMarkdownReader } from '@/ui/text/MarkdownMessage'
import styles from './ReplyPendingBubble.module.css'

/** Shown in place of the agent's reply until its first words arrive. */
export function ReplyPendingBubble({ color }: { color: ArgbColor }) {
  // `void` makes the effect return undefined, because React would otherwise take the promise for a
  // cleanup function.
  useEffect(() => void loadMarkdownReader(), [])
  return (
    <div className={styles.bubble} style={{ background: cssColor(ensureOpacity80(color)) }} data-testid="reply-pending">
      <ChatTypingDots />
    </div>
  )
}
