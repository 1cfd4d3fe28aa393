import { accentStyle } from '@/ui/accent'
import { Icon, type IconName } from '@/ui/Icon'
import styles from './FormChoices.module.css'

interface Choice<V extends string> {
  label: string
  value: V
  icon?: IconName
  testId?: string
}

interface ChoicesProps<V extends string, C extends Choice<V>> {
  items: readonly C[]
  /** nothing is selected for undefined or for a value without an item */
  value: V | undefined
  /** also called for a tap on the selected choice */
  onChange: (value: V) => void
  accent?: string
  /** what the choice is about, for screen readers */
  label?: string
}

/** A few equal choices in one bar. */
export function FormSegmentedChoice<V extends string>(props: ChoicesProps<V, Choice<V>>) {
  const { items, value, onChange, accent, label } = props
  return (
    <fieldset className={styles.segments} style={accentStyle(accent)} aria-label={label}>
      {items.map((item) => (
        <button
          key={item.value}
          type="button"
          className={styles.segment}
          aria-pressed={item.value === value}
          data-testid={item.testId ?? `creator-segment-${item.value}`}
          onClick={() => onChange(item.value)}
        >
          {item.icon && <Icon name={item.icon} size={16} className={styles.segmentIcon} />}
          <span className={styles.segmentLabel}>{item.label}</span>
        </button>
      ))}
    </fieldset>
  )
}

/** Any number of choices as chips, of which one is selected. */
export function FormChoiceChips<V extends string>(props: ChoicesProps<V, Choice<V>>) {
  const { items, value, onChange, accent, label } = props
  return (
    <fieldset className={styles.chips} style={accentStyle(accent)} aria-label={label}>
      {items.map((item) => (
        <button
          key={item.value}
          type="button"
          className={styles.chip}
          aria-pressed={item.value === value}
          data-testid={item.testId ?? `creator-choice-${item.value}`}
          onClick={() => onChange(item.value)}
        >
          {item.icon && <Icon name={item.icon} size={15} />}
          {item.label}
        </button>
      ))}
    </fieldset>
  )
}
