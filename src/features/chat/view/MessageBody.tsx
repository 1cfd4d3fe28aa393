/*
 * Draws a message's content under notes about its state. The notes and the words are put together
 * first as one column, then wrapped in one of two ways: a reset message gets a plain frame, any
 * other gets a chat bubble on its sender's side. The look supplies the colours, the skin and the
 * way actions are marked.
 */
import type { ReactNode } from 'react'
import type { BubbleSkin } from '@/shared/chatBubble/bubblePalette'
import { ChatBubble } from '@/shared/chatBubble/ChatBubble'
import { MessageText } from '@/shared/messageText'
import type { ArgbColour } from '@/ui/form/colour'
import { Icon } from '@/ui/Icon'
import type { ChatMessage } from '../records/message'
import { readCardText } from './cardText'
import styles from './MessageBody.module.css'

/** How the user has dressed the chat. */
export interface MessageLook {
  readonly agentBubbleColour: ArgbColour
  readonly userBubbleColour: ArgbColour
  /** "对话文本特殊样式" */
  readonly specialTextStyle: boolean
  readonly skin?: BubbleSkin
}

/** One message in its bubble, with what has to be said about its state. */
export function MessageBody({ message, look }: { message: ChatMessage; look: MessageLook }) {
  const { content, role, hasReset, incomplete } = message
  // Every role other than 'ai' is drawn as the user's own: bubble on their side, content
  // unconverted by readCardText.
  const isAi = role === 'ai'
  // The two notes don't exclude each other: a message that is both incomplete and reset shows
  // both, the incomplete one first.
  const column: ReactNode = (
    <>
      {incomplete && (
        <p className={styles.incomplete}>
          <Icon name="error_outline" size={14} />
          未完成 · 未保存 · 未扣费
        </p>
      )}
      {hasReset && (
        <p className={styles.resetMark}>
          <Icon name="restart_alt" size={13} />
          已重置，不计入上下文
        </p>
      )}
      <MessageText
        text={isAi ? readCardText(content) : content}
        actionTags={look.specialTextStyle}
        isReset={hasReset}
      />
    </>
  )
  // This return comes before the bubble, so skin and bubble colours have no effect on a reset
  // message.
  if (hasReset) return <div className={styles.resetFrame}>{column}</div>
  return (
    <ChatBubble
      skin={look.skin}
      mine={!isAi}
      readable
      bubbleColour={isAi ? look.agentBubbleColour : look.userBubbleColour}
      textColour={isAi ? 0xfff5f2fa : 0xffffffff}
      maxWidth="72cqw"
      padding="11px 14px"
    >
      {column}
    </ChatBubble>
  )
}
