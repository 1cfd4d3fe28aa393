import styles from './Switch.module.css'

interface SwitchProps {
  value: boolean
  /** none: it shows its value and can't be moved */
  onChange?: (value: boolean) => void
  /** its name for screen readers where no label surrounds it */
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
