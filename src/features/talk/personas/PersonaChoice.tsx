import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import styles from './PersonaChoice.module.css'

interface PersonaChoiceProps {
  title: string
  summary: string
  /** The symbol in front of the title. Undefined if a tap doesn't switch the persona. */
  mark?: 'chosen' | 'busy' | 'free'
  onTap?: () => void
}

/** One of the user's personas in a sheet to choose from. */
export const PersonaChoice = ({ title, summary, mark, onTap }: PersonaChoiceProps) => (
  <li>
    <Tappable className={mark === 'chosen' ? `${styles.card} ${styles.chosen}` : styles.card} onTap={onTap}>
      {mark && (
        <span className={styles.mark}>
          {mark === 'busy' ? (
            <Spinner size={20} />
          ) : mark === 'chosen' ? (
            <Icon name="check_circle" size={22} />
          ) : (
            <i className={styles.circle} />
          )}
        </span>
      )}
      <span className={styles.words}>
        <strong className={styles.title}>{title}</strong>
        <span className={styles.summary}>{summary}</span>
      </span>
    </Tappable>
  </li>
)
