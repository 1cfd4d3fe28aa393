import { Icon, type IconName } from '@/ui/Icon'
import styles from './AddItemButton.module.css'

interface AddItemButtonProps {
  title: string
  subtitle?: string
  icon: IconName
  /** undefined: it is faded, for example when the list is full */
  onTap?: () => void
  /** replaces an empty list */
  large?: boolean
  testId?: string
}

/** A button with a dashed border that adds an entry. */
export function AddItemButton({ title, subtitle, icon, onTap, large, testId }: AddItemButtonProps) {
  return (
    <button
      type="button"
      className={large ? `${styles.tile} ${styles.large}` : styles.tile}
      disabled={onTap === undefined}
      data-testid={testId}
      onClick={() => onTap?.()}
    >
      <Icon name={icon} size={large ? 28 : 19} color="var(--accent)" />
      <span className={styles.title}>{title}</span>
      {subtitle && <span className={styles.subtitle}>{subtitle}</span>}
    </button>
  )
}
