import type { HTMLAttributes, ReactNode } from 'react'
import { formatExportTime } from '@/shared/chatRecords'
import { Icon } from '@/ui/Icon'
import styles from './RecordMessage.module.css'

interface RecordMessageProps {
  speaker: string
  time: Date | undefined
  isMine: boolean
  /** Adds a label that an AI has written the message. */
  isAi?: boolean
  /** Highlights the message that the user has searched for. */
  isFound?: boolean
  /** The chat was reset after this message, so the agent no longer knows it. */
  isReset?: boolean
  children: ReactNode
  /** Event handlers of the bubble, for example for a long press. */
  touch?: HTMLAttributes<HTMLElement>
  testId?: string
}

/** A message with its speaker and time, in a chat that can only be read. */
export const RecordMessage = (props: RecordMessageProps) => {
  const { speaker, time, isMine, isAi, isFound, isReset, children, touch, testId } = props
  return (
    <article
      className={styles.message}
      data-mine={isMine ? '' : undefined}
      data-found={isFound ? '' : undefined}
      data-testid={testId}
    >
      <p className={styles.head}>
        {speaker && <span className={styles.speaker}>{speaker}</span>}
        <span>{formatExportTime(time)}</span>
        {isAi && (
          <span className={styles.mark}>
            <Icon name="auto_awesome" size={10} />
            AI生成
          </span>
        )}
      </p>
      <p {...touch} className={styles.bubble} data-reset={isReset ? '' : undefined}>
        {children}
      </p>
    </article>
  )
}

/** A note in the chat about something that has happened. */
export const RecordNote = ({ text, testId }: { text: string; testId?: string }) => (
  <p className={styles.note} data-testid={testId}>
    {text}
  </p>
)
