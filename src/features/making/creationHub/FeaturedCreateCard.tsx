import { Icon } from '@/ui/Icon'
import type { CreationEntry } from './entries'
import styles from './FeaturedCreateCard.module.css'
import type { PressHandlers } from './usePressed'

interface FeaturedCreateCardProps {
  entry: CreationEntry
  isPressed: boolean
  press: PressHandlers
  onTap: () => void
}

export const FeaturedCreateCard = ({ entry, isPressed, press, onTap }: FeaturedCreateCardProps) => (
  <button type="button" className={styles.card} data-pressed={isPressed || undefined} onClick={onTap} {...press}>
    <span className={styles.glow} />
    <span className={styles.top}>
      <span className={styles.icon} style={{ background: entry.gradient }}>
        <Icon name={entry.icon} size={26} />
      </span>
      <span className={styles.arrow}>
        <Icon name="arrow_forward" size={18} />
      </span>
    </span>
    <span className={styles.label}>{entry.label}</span>
    <span className={styles.title}>{entry.title}</span>
    <span className={styles.description}>{entry.description}</span>
  </button>
)
