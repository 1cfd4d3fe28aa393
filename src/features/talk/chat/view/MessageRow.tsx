import { memo, useLayoutEffect, useRef, useState } from 'react'
import { Icon } from '@/ui/Icon'
import { prefersReducedMotion } from '@/ui/motion'
import { formatClockTime } from '@/ui/text/times'
import { useLongPress } from '@/ui/useLongPress'
import type { ChatMessage } from '../records/message'
import { openBubbleMenu } from './BubbleMenu'
import { MessageBody, type MessageLook } from './MessageBody'
import styles from './MessageRow.module.css'
import { type MessageActions, menuEntriesFor } from './messageMenu'
import { ReplyPendingBubble } from './ReplyPendingBubble'
import { ThinkingChip } from './ThinkingChip'
import { VoicePlayButton } from './VoicePlayButton'

export interface MessageRowProps {
  message: ChatMessage
  look: MessageLook
  actions: MessageActions
  /** Ids of new messages that haven't been rendered yet. They slide in. */
  arrivals: Set<string>
}

/** A message on its side of the chat. A tap shows its time, a long press opens its menu. */
export const MessageRow = memo(function MessageRow({ message, look, actions, arrivals }: MessageRowProps) {
  const { id, role, typing, content, reasoning, createdAt, failure } = message
  const isAi = role === 'ai'
  const row = useRef<HTMLDivElement>(null)
  // Undefined until the first tap, because a row without the time is laid out faster.
  const [showsTime, setShowsTime] = useState<boolean>()
  const press = useLongPress((point) => openBubbleMenu(point, menuEntriesFor(message, actions)))

  useLayoutEffect(() => {
    if (!arrivals.delete(id) || prefersReducedMotion()) return
    row.current?.animate([{ opacity: 0, transform: `translateX(${isAi ? -18 : 18}px)` }, {}], {
      duration: 380,
      easing: 'cubic-bezier(0.19, 1, 0.22, 1)',
    })
  }, [id, isAi, arrivals])

  if (typing && !content)
    return (
      <div ref={row}>
        <ReplyPendingBubble color={look.agentBubbleColor} />
      </div>
    )
  const { voice } = actions
  const voiceButton = voice && isAi && message.hasVoice && !typing && (
    <VoicePlayButton message={message} readingAloud={voice.readingAloud} onTap={() => void voice.readAloud(message)} />
  )
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: taps only show extras, the time and a menu
    // biome-ignore lint/a11y/useKeyWithClickEvents: see above
    <div
      ref={row}
      className={styles.row}
      data-role={role}
      data-testid="chat-message"
      onClick={() => setShowsTime(!showsTime)}
      {...press}
    >
      {isAi && reasoning.trim() && <ThinkingChip reasoning={reasoning} />}
      {content && <MessageBody message={message} look={look} footer={voiceButton} />}
      {failure !== undefined && (
        <button
          type="button"
          className={styles.failure}
          data-testid="send-again"
          onClick={(event) => {
            event.stopPropagation()
            actions.sendAgain(message)
          }}
        >
          <Icon name="error_outline" size={14} />
          <span>{failure}</span>
          <strong>重试</strong>
        </button>
      )}
      {showsTime !== undefined && (
        <div className={styles.time} data-open={showsTime ? '' : undefined} aria-hidden={!showsTime}>
          <time>{formatClockTime(createdAt)}</time>
        </div>
      )}
    </div>
  )
})
