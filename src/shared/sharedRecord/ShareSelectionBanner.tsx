/*
 * Sums up the chat messages picked for sharing: the heading counts all of them, the first few
 * follow as one line each, and a closing line counts the rest. It holds no state, so the selection
 * and the effect of cancelling belong to the caller.
 */
import type { SharedMessage } from '@/shared/records/sharedMessage'
import { storeMessageText } from '@/shared/records/storeCards'
import { IconButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import styles from './ShareSelectionBanner.module.css'
import { isOwnSharedMessage } from './sharedRecord'

const MOST_SHOWN = 4

interface ShareSelectionBannerProps {
  readonly messages: readonly SharedMessage[]
  readonly onCancel: () => void
}

/** Shown above the input of a comment: the messages that will be shared with it. */
export function ShareSelectionBanner({ messages, onCancel }: ShareSelectionBannerProps) {
  // Zero or negative when everything fits, which hides the closing line. With 6 messages it is 6 -
  // 4 = 2, with 3 it is -1.
  const left = messages.length - MOST_SHOWN
  return (
    <section className={styles.banner} data-testid="share-selection">
      <Icon name="forum" size={18} color="var(--accent-light)" />
      <div className={styles.words}>
        <h3>已选择 {messages.length} 条聊天记录</h3>
        {messages.slice(0, MOST_SHOWN).map((message, place) => {
          // The position can serve as the key because a line keeps no state that could end up with
          // another message.
          const key = `${place}`
          return <ShareSelectionLine key={key} message={message} />
        })}
        {left > 0 && <p className={styles.rest}>还有 {left} 条记录</p>}
      </div>
      <IconButton icon="close" label="取消分享" size={18} onTap={onCancel} />
    </section>
  )
}

const ShareSelectionLine = ({ message }: { message: SharedMessage }) => (
  <p className={styles.line}>
    <b data-mine={isOwnSharedMessage(message) ? '' : undefined}>{message.senderName}: </b>
    {storeMessageText(message)}
  </p>
)
