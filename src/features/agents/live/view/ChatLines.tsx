import { memo, useCallback } from 'react'
import { useHolder } from '@/core/holders'
import { TalkList } from '@/shared/talk/TalkList'
import { useLongPress } from '@/ui/useLongPress'
import type { LiveMessage } from '../records/messages'
import type { LiveRoom } from '../room/liveRoom'
import { reportComment } from '../sheets/reportLive'
import styles from './ChatLines.module.css'

/** Marks the user's own anonymous comments, which only the user can recognize. */
export const senderName = ({ sender }: LiveMessage, isMine: boolean): string =>
  `${sender?.name ?? ''}${isMine && sender?.isAnonymous ? '（我）' : ''}`

/** The comments of the viewers and the messages of the room. */
export function ChatLines({ room }: { room: LiveRoom }) {
  const { messages } = useHolder(room.log)
  const hasFailed = useHolder(room.state, (state) => state.hasFailed)
  const report = useCallback((message: LiveMessage) => void reportComment(room, message), [room])
  if (messages.length === 0) return hasFailed ? null : <p className={styles.empty}>还没有弹幕，发一条和主播互动吧~</p>
  return (
    <div className={styles.box}>
      <TalkList rows={messages} label="弹幕" className={styles.lines} guessHeight={() => 32} testId="live-comments">
        {(message) => <ChatLine message={message} isMine={room.isMine(message)} onReport={report} />}
      </TalkList>
    </div>
  )
}

interface ChatLineProps {
  message: LiveMessage
  isMine: boolean
  onReport: (message: LiveMessage) => void
}

const ChatLine = memo(function ChatLine({ message, isMine, onReport }: ChatLineProps) {
  const press = useLongPress(() => onReport(message))
  if (!message.sender)
    return (
      <div className={styles.line}>
        <p className={styles.notice}>{message.content}</p>
      </div>
    )
  return (
    <div className={styles.line}>
      <p className={styles.comment} {...(isMine ? {} : press)}>
        <strong data-mine={isMine ? '' : undefined}>{senderName(message, isMine)}：</strong>
        {message.content}
      </p>
    </div>
  )
})
