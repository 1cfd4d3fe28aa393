import type { HTMLAttributes, ReactNode } from 'react'
import { formatExportTime } from '@/shared/chatRecords'
import { Icon } from '@/ui/Icon'
import styles from './RecordMessage.module.css'

interface RecordMessageProps {
  speaker: string
  time: Date | undefined
  isMine: boolean
  /** says beside the time that an AI wrote it */
  isAi?: boolean
  /** this is the one that was looked for */
  isFound?: boolean
  /** it no longer counts in its chat */
  isReset?: boolean
  children: ReactNode
  /** what a touch of the bubble does */
  touch?: HTMLAttributes<HTMLElement>
  testId?: string
}

/** An old message with its speaker and time, wherever it is read again. */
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

/** What happened in the chat, said by nobody. */
export const RecordNote = ({ text, testId }: { text: string; testId?: string }) => (
  <p className={styles.note} data-testid={testId}>
    {text}
  </p>
)
