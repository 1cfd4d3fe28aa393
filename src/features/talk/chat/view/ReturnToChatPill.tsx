import { Icon } from '@/ui/Icon'
import styles from './ReturnToChatPill.module.css'

/** The only thing on the page while its background is looked at. */
export const ReturnToChatPill = ({ onTap }: { onTap: () => void }) => (
  <button type="button" className={styles.pill} onClick={() => onTap()}>
    <Icon name="chat_bubble" size={16} />
    返回聊天
  </button>
)
