import { Icon, type IconName } from '@/ui/Icon'
import styles from './AddItemButton.module.css'

interface AddItemButtonProps {
  title: string
  subtitle?: string
  icon: IconName
  /** none: it is shown faded, such as when a list is full */
  onTap?: () => void
  /** stands in the place of a list that is still empty */
  large?: boolean
  testId?: string
}

/** A dashed tile that adds one more entry. */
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
