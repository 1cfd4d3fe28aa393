/*
 * Draws a preview of a shared record: a header with the agent's name and the message count, then
 * the first few messages as bubbles. The count covers the whole record. Tapping also hands over
 * the whole record, not the preview, and `openSharedChatRecord` ignores the tap if the agent id is
 * blank or there are no messages.
 */
import type { SharedMessage } from '@/shared/records/sharedMessage'
import { storeMessageText } from '@/shared/records/storeCards'
import { AiGeneratedBadge } from '@/ui/aiMarks'
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import styles from './SharedChatCard.module.css'
import { isOwnSharedMessage, openSharedChatRecord, type SharedRecord } from './sharedRecord'

const MOST_SHOWN = 3

/** The first messages of a shared record, inside a comment. Tapping it opens the whole record. */
export function SharedChatCard({ record }: { record: SharedRecord }) {
  const { messages, agentName, backgroundUrl } = record
  // A url of spaces counts as no picture. The class and the picture element both depend on this
  // flag, so they appear together or not at all.
  const hasPicture = backgroundUrl.trim() !== ''
  return (
    <Tappable
      label="查看聊天记录"
      className={hasPicture ? `${styles.card} ${styles.onPicture}` : styles.card}
      onTap={() => openSharedChatRecord(record)}
    >
      {hasPicture && (
        <span className={styles.picture}>
          <CachedImageView src={backgroundUrl} variant="medium" />
        </span>
      )}
      <span className={styles.header}>
        <Icon name="forum" size={15} />
        <span className={styles.name}>{agentName.trim() || '聊天记录'}</span>
        <AiGeneratedBadge
          fontSize={9.5}
          ground="color-mix(in srgb, currentcolor 10%, transparent)"
          color="inherit"
          outline="color-mix(in srgb, currentcolor 24%, transparent)"
          padding="1px 5px"
        />
        <span className={styles.count}>{messages.length} 条</span>
        <Icon name="chevron_right" size={16} />
      </span>
      {messages.slice(0, MOST_SHOWN).map((message, place) => {
        const key = `${place}`
        return <SharedChatBubble key={key} message={message} />
      })}
    </Tappable>
  )
}

/**
 * A message without text still gets a visible bubble, because the empty string falls back to "消息".
 * `data-mine` is an empty attribute on the user's own messages and absent on others, so styles can
 * test for its presence.
 */
const SharedChatBubble = ({ message }: { message: SharedMessage }) => (
  <span className={styles.bubble} data-mine={isOwnSharedMessage(message) ? '' : undefined}>
    {storeMessageText(message) || '消息'}
  </span>
)
