import { Icon } from '@/ui/Icon'
import styles from './ReturnToChatPill.module.css'

/** Shown while the chat is hidden and the user only sees its background. */
export const ReturnToChatPill = ({ onTap }: { onTap: () => void }) => (
  <button type="button" className={styles.pill} onClick={() => onTap()}>
    <Icon name="chat_bubble" size={16} />
    返回聊天
  </button>
)
