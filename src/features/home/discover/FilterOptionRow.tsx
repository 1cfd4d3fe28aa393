import { Icon } from '@/ui/Icon'
import styles from './FilterOptionRow.module.css'

interface FilterOptionRowProps {
  label: string
  selected: boolean
  onTap: () => void
}

/** An option in a filter sheet. */
export const FilterOptionRow = ({ label, selected, onTap }: FilterOptionRowProps) => (
  // biome-ignore lint/a11y/useSemanticElements: a second tap closes the sheet, which a radio input can't do
  <button type="button" role="radio" aria-checked={selected} className={styles.row} onClick={onTap}>
    <span className={styles.check}>
      <Icon name="check" size={14} />
    </span>
    <span className={styles.label}>{label}</span>
  </button>
)
