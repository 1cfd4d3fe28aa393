import type { ReactNode } from 'react'
import styles from './choices.module.css'
import { Icon } from './Icon'

interface CheckBoxProps {
  value: boolean
  /** undefined: it shows its value and can't be changed */
  onChange?: (value: boolean) => void
  /** the label; a tap on it also changes the box */
  children?: ReactNode
  testId?: string
}

export function CheckBox({ value, onChange, children, testId }: CheckBoxProps) {
  return (
    <label className={styles.choice}>
      <input
        type="checkbox"
        className={styles.input}
        checked={value}
        disabled={onChange === undefined}
        data-testid={testId}
        onChange={(event) => onChange?.(event.currentTarget.checked)}
      />
      <span className={styles.box}>
        <Icon name="check" size={16} />
      </span>
      {children}
    </label>
  )
}

interface RadioButtonsProps<V extends string | number> {
  options: readonly { value: V; label: ReactNode }[]
  value: V | undefined
  onChange?: (value: V) => void
  /** what the choice is about */
  label: string
}

/** One of several, below each other. */
export function RadioButtons<V extends string | number>({ options, value, onChange, label }: RadioButtonsProps<V>) {
  return (
    <fieldset className={styles.group} aria-label={label}>
      {options.map((option) => (
        <label key={option.value} className={styles.choice}>
          <input
            type="radio"
            className={styles.input}
            checked={option.value === value}
            disabled={onChange === undefined}
            onChange={() => onChange?.(option.value)}
          />
          <span className={styles.ring} />
          {option.label}
        </label>
      ))}
    </fieldset>
  )
}
