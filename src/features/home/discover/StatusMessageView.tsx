/*
 * A centered icon with a message, and a button below it if an action is given. The button always
 * has the refresh icon, so it suits actions that load something again.
 */
import { SecondaryButton } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import styles from './StatusMessageView.module.css'

interface StatusMessageViewProps {
  icon: IconName
  message: string
  /** a button under the message */
  action?: { label: string; onTap: () => void }
}

export const StatusMessageView = ({ icon, message, action }: StatusMessageViewProps) => (
  <div className={styles.view}>
    <Icon name={icon} size={44} />
    <p>{message}</p>
    {action && <SecondaryButton {...action} icon="refresh" height={40} expand={false} />}
  </div>
)
