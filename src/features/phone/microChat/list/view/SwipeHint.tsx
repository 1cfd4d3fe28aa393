import { Icon, type IconName } from '@/ui/Icon'
import styles from './SwipeHint.module.css'

/** Appears behind a row that is being swiped. */
export const SwipeHint = ({ icon, label }: { icon: IconName; label: string }) => (
  <span className={styles.hint}>
    <Icon name={icon} size={22} />
    {label}
  </span>
)
