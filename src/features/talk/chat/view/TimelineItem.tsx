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
  /** Whether the time is shown above the message. */
  showsTime: boolean
  onRetell?: () => void
  onContinue?: () => void
}

/** An item of the timeline, with the time above it and the actions below it. */
export const TimelineItem = memo(function TimelineItem(props: TimelineItemProps) {
  const { agent, showsTime, onRetell, onContinue, ...row } = props
  return (
    <div className={styles.item}>
      {showsTime && <MessageTimeDivider time={row.message.createdAt} />}
      {/* if a message can't be rendered, only its own text is shown without formatting */}
      <Boundary failed={() => <p className={styles.asWritten}>{row.message.content}</p>}>
        {drawSpecialItem(row.message, agent, row.look) ?? <MessageRow {...row} />}
      </Boundary>
      {/* Already there while a reply is being written, because the text would jump up at its end. */}
      {(onRetell || onContinue || row.message.typing) && <ReplyActionBar onRetell={onRetell} onContinue={onContinue} />}
    </div>
  )
})
