import { Icon } from '@/ui/Icon'
import styles from './FilterDropdownButton.module.css'

interface FilterDropdownButtonProps {
  title: string
  /** the chosen value; undefined when nothing is filtered */
  value: string | undefined
  onTap: () => void
}

/** Only shows the arrow if there is no room for the label. */
export const FilterDropdownButton = ({ title, value, onTap }: FilterDropdownButtonProps) => (
  <button
    type="button"
    aria-haspopup="dialog"
    aria-label={value ? `${title}：${value}` : title}
    className={styles.place}
    onClick={onTap}
  >
    <span className={styles.button} data-active={value ? '' : undefined}>
      <span className={styles.label}>{value ?? title}</span>
      <Icon name="arrow_drop_down" size={18} className={styles.arrow} />
    </span>
  </button>
)
