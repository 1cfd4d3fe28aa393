import { memo } from 'react'
import { Boundary } from '@/core/router/PageStack'
import type { AgentDetail } from '@/shared/agents'
import { MessageRow, type MessageRowProps } from './MessageRow'
import { MessageTimeDivider } from './MessageTimeDivider'
import { ReplyActionBar } from './ReplyActionBar'
import { drawSpecialItem } from './SpecialItem'
import styles from './TimelineItem.module.css'

interface TimelineItemProps extends MessageRowProps {
  agent: AgentDetail
  /** Time has passed since the message before it. */
  showsTime: boolean
  onRetell?: () => void
  onContinue?: () => void
}

/** One place in the chat's history, with what stands above and below its message. */
export const TimelineItem = memo(function TimelineItem(props: TimelineItemProps) {
  const { agent, showsTime, onRetell, onContinue, ...row } = props
  return (
    <div className={styles.item}>
      {showsTime && <MessageTimeDivider time={row.message.createdAt} />}
      {/* whatever can't be drawn in a message costs only its own place */}
      <Boundary failed={() => <p className={styles.asWritten}>{row.message.content}</p>}>
        {drawSpecialItem(row.message, agent, row.look) ?? <MessageRow {...row} />}
      </Boundary>
      {/* Under a reply that is being written its room is kept: the words would jump up at its end. */}
      {(onRetell || onContinue || row.message.typing) && <ReplyActionBar onRetell={onRetell} onContinue={onContinue} />}
    </div>
  )
})
