import { ActionButton } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import styles from './GameHeaderButton.module.css'

interface GameHeaderButtonProps {
  icon: IconName
  label: string
  /** none: it can't be used now */
  onTap: (() => void) | undefined
  size?: number
}

/** The buttons at the head of a game's pages. */
export const GameHeaderButton = ({ icon, label, onTap, size = 42 }: GameHeaderButtonProps) => (
  <ActionButton
    label={label}
    title={label}
    className={styles.button}
    style={{ width: size, height: size }}
    onTap={onTap}
  >
    <Icon name={icon} size={20} />
  </ActionButton>
)
