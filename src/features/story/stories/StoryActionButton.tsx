import { ActionButton } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import styles from './StoryActionButton.module.css'

interface StoryActionButtonProps {
  label: string
  /** Undefined if the action isn't possible. The button is then faded. */
  onTap?: () => void
  icon?: IconName
  busy?: boolean
  height?: number
  testId?: string
}

/** The main action of stories and games: violet with a soft glow. */
export const StoryActionButton = ({ icon, height = 48, ...action }: StoryActionButtonProps) => (
  <ActionButton {...action} className={styles.button} style={{ height }}>
    <span className={styles.content}>
      {icon && <Icon name={icon} size={19} />}
      {action.label}
    </span>
  </ActionButton>
)
