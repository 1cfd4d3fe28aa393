import styles from './Switch.module.css'

interface SwitchProps {
  value: boolean
  /** undefined: it shows its value and can't be changed */
  onChange?: (value: boolean) => void
  /** for screen readers, if there is no label around it */
  label?: string
  id?: string
  testId?: string
}

export function Switch({ value, onChange, label, id, testId }: SwitchProps) {
  return (
    <input
      type="checkbox"
      role="switch"
      className={styles.switch}
      id={id}
      checked={value}
      aria-checked={value}
      disabled={onChange === undefined}
      onChange={(event) => onChange?.(event.currentTarget.checked)}
      aria-label={label}
      data-testid={testId}
    />
  )
}
