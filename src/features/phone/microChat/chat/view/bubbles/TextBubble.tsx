import type { ReactNode } from 'react'
import { ChatBubble } from '@/shared/chatBubble/ChatBubble'
import type { BubbleProps } from './bubble'
import styles from './TextBubble.module.css'

/** The bubble of texts and voice messages, in the style that the user has chosen or else in the messenger's own. */
export function BubbleFrame({ message, skin, children }: Omit<BubbleProps, 'partnerName'> & { children: ReactNode }) {
  const { isMine } = message
  if (skin)
    return (
      <ChatBubble skin={skin} mine={isMine} showTail padding="9px 12px">
        {children}
      </ChatBubble>
    )
  return (
    <div className={styles.plain} data-mine={isMine ? '' : undefined}>
      {children}
    </div>
  )
}

export function TextBubble({ text = '', ...bubble }: BubbleProps & { text?: string }) {
  const { message } = bubble
  return (
    <BubbleFrame {...bubble}>
      {message.quoteText && <p className={styles.quote}>{message.quoteText}</p>}
      <p className={styles.words}>{text || message.content}</p>
    </BubbleFrame>
  )
}
