/*
 * A button that stays mounted while hidden, so the style sheet can animate it. When hidden it is
 * inert: it can't be tapped or focused, and screen readers skip it.
 */
import { Icon, type IconName } from '@/ui/Icon'
import styles from './FloatingButton.module.css'

interface FloatingButtonProps {
  shown: boolean
  label: string
  icon: IconName
  onTap: () => void
  testId: string
}

/** The main action of a tab, floating above its list. */
export const FloatingButton = ({ shown, label, icon, onTap, testId }: FloatingButtonProps) => (
  <button
    type="button"
    className={styles.button}
    data-shown={shown || undefined}
    inert={!shown}
    data-testid={testId}
    onClick={onTap}
  >
    <Icon name={icon} size={20} />
    {label}
  </button>
)
