import { memo } from 'react'
import { Icon } from '@/ui/Icon'
import type { ChatMessage } from '../records/message'
import { MessageRow, type MessageRowProps } from './MessageRow'
import { MessageTimeDivider } from './MessageTimeDivider'
import { ReplyActionBar } from './ReplyActionBar'
import styles from './TimelineItem.module.css'

interface TimelineItemProps extends MessageRowProps {
  /** Time has passed since the message before it. */
  showsTime: boolean
  onRetell?: () => void
  onContinue?: () => void
}

/** One place in the chat's history, with what stands above and below its message. */
export const TimelineItem = memo(function TimelineItem(props: TimelineItemProps) {
  const { showsTime, onRetell, onContinue, ...row } = props
  const gift = describeGift(row.message)
  return (
    <div className={styles.item}>
      {showsTime && <MessageTimeDivider time={row.message.createdAt} />}
      {gift ? (
        <p className={styles.gift}>
          <Icon name="redeem" size={14} />
          {gift}
        </p>
      ) : (
        <MessageRow {...row} />
      )}
      {/* Under a reply that is being written its room is kept: the words would jump up at its end. */}
      {(onRetell || onContinue || row.message.typing) && <ReplyActionBar onRetell={onRetell} onContinue={onContinue} />}
    </div>
  )
})

/** A gift in one line; nothing for other messages. */
function describeGift({ kind, giftEvent, giftItem, content }: ChatMessage): string | undefined {
  const name = giftEvent?.giftName ?? giftItem?.name
  if (!name) return undefined
  if (kind === 'gift') return `送出了「${name}」`
  if (kind === 'giftPending') return `正在送出「${name}」…`
  return content
}
