import { useId } from 'react'
import { Icon } from '@/ui/Icon'
import styles from './FormStepper.module.css'
import { stepNumber } from './stepNumber'
import { TextInput } from './TextInput'

interface FormStepperProps {
  label: string
  /** As it was typed, which may be no whole number: the form refuses that when it is saved. */
  value: string
  onChange: (text: string) => void
  /** Applies to the buttons, not to typing, so that a number can be typed digit by digit. */
  min?: number
  max?: number
  step?: number
  testId?: string
}

export function FormStepper({ label, value, onChange, min, max, step = 1, testId }: FormStepperProps) {
  const id = useId()
  return (
    <div className={styles.column}>
      <label className={styles.label} htmlFor={id}>
        {label}
      </label>
      <div className={styles.box}>
        <button
          type="button"
          className={styles.button}
          aria-label={`${label}减少`}
          onClick={() => onChange(stepNumber(value, -step, min, max))}
        >
          <Icon name="remove" size={17} />
        </button>
        <TextInput
          id={id}
          className={styles.field}
          // where several share a row, long numbers get more width than short ones
          style={{ minWidth: `max(28px, ${Math.min(value.length, 12) + 0.1}ch)` }}
          value={value}
          onChange={onChange}
          inputMode="numeric"
          testId={testId}
        />
        <button
          type="button"
          className={styles.button}
          aria-label={`${label}增加`}
          onClick={() => onChange(stepNumber(value, step, min, max))}
        >
          <Icon name="add" size={17} />
        </button>
      </div>
    </div>
  )
}
