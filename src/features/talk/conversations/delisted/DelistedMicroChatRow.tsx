/*
 * Draws one row from a conversation reference, while the caller supplies the time as finished text
 * and decides what a tap does. The avatar gets its name from the same function as the label, so
 * its letter fits the name beside it.
 */
import { delistedAgentName, delistedPreviewText } from '@/shared/delistedChats'
import type { ConversationRef } from '@/shared/records/references'
import { Tappable } from '@/ui/buttons'
import { DelistedAvatar, DelistedTag } from './DelistedAvatar'
import styles from './DelistedMicroChatRow.module.css'

interface DelistedMicroChatRowProps {
  /**
   * Its `agentId` goes into the test ids, so rows are told apart by agent.
   */
  chat: ConversationRef
  /**
   * Shown as it is, without formatting.
   */
  timeText: string
  onTap: () => void
}

/** A friend in the messenger whose agent was taken down. The row is faded, because the friend can't answer anymore. */
export const DelistedMicroChatRow = ({ chat, timeText, onTap }: DelistedMicroChatRowProps) => (
  <Tappable className={styles.row} onTap={onTap} testId={`delisted-simqq-row-${chat.agentId}`}>
    <DelistedAvatar avatarUrl={chat.avatarUrl} name={delistedAgentName(chat)} size={50} cornerRadius={13} />
    <span className={styles.words}>
      <span className={styles.line}>
        <span className={styles.name}>{delistedAgentName(chat)}</span>
        <DelistedTag />
        <time className={styles.time}>{timeText}</time>
      </span>
      <span className={styles.preview} data-testid={`delisted-simqq-preview-${chat.agentId}`}>
        {delistedPreviewText(chat)}
      </span>
    </span>
  </Tappable>
)
