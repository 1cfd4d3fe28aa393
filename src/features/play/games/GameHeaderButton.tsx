/*
 * Draws a square button that contains only an icon, which is why the label is also passed on as
 * the title.
 */
import { ActionButton } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import styles from './GameHeaderButton.module.css'

interface GameHeaderButtonProps {
  icon: IconName
  label: string
  /** undefined while the button is disabled */
  onTap: (() => void) | undefined
  size?: number
}

/**
 * `size` changes the button's width and height, but the icon stays at 20.
 */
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
