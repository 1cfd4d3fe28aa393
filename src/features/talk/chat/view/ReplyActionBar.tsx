/*
 * Draws up to two buttons for a reply, each only if its callback is given. With neither, the bar
 * is still rendered as an empty box, which the timeline uses while a reply is being written.
 */
import { Icon, type IconName } from '@/ui/Icon'
import styles from './ReplyActionBar.module.css'

interface ReplyActionBarProps {
  onRetell?: () => void
  onContinue?: () => void
}

/** The actions for the newest reply. */
export const ReplyActionBar = ({ onRetell, onContinue }: ReplyActionBarProps) => (
  <div className={styles.bar}>
    {onRetell && <ActionButton icon="refresh" label="重说" testId="chat-retell" onTap={onRetell} />}
    {onContinue && <ActionButton icon="arrow_forward" label="继续" testId="chat-continue" onTap={onContinue} />}
  </div>
)

/**
 * The click event isn't passed on, so a callback never receives it as an unexpected argument.
 */
const ActionButton = (props: { icon: IconName; label: string; testId: string; onTap: () => void }) => (
  <button type="button" className={styles.button} data-testid={props.testId} onClick={() => props.onTap()}>
    <Icon name={props.icon} size={14} />
    {props.label}
  </button>
)
