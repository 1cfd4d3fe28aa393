/*
 * Lays out an icon, a title with an optional subtitle, and a switch inside one label tied to the
 * checkbox by a generated id. It keeps no state: the parent's value sets both the switch and the
 * icon color, and a change goes back through onChange.
 */
import { useId } from 'react'
import { accentStyle } from '@/ui/accent'
import { Icon, type IconName } from '@/ui/Icon'
import styles from './FormSwitchRow.module.css'
import { Switch } from './Switch'

interface FormSwitchRowProps {
  title: string
  subtitle?: string
  icon: IconName
  value: boolean
  onChange: (value: boolean) => void
  accent?: string
  testId?: string
}

/** A setting that is on or off; the whole row switches it. */
export function FormSwitchRow({ title, subtitle, icon, value, onChange, accent, testId }: FormSwitchRowProps) {
  const id = useId()
  return (
    <label htmlFor={id} className={styles.row} style={accentStyle(accent)}>
      <Icon name={icon} size={20} color={value ? 'var(--accent)' : 'var(--text-secondary)'} />
      <span className={styles.words}>
        <span className={styles.title}>{title}</span>
        {subtitle && <span className={styles.subtitle}>{subtitle}</span>}
      </span>
      <Switch id={id} value={value} onChange={onChange} testId={testId} />
    </label>
  )
}
