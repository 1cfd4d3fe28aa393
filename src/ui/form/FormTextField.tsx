import { useId, useMemo } from 'react'
import { Icon, type IconName } from '@/ui/Icon'
import { countGraphemes } from '@/ui/text/graphemes'
import { FormTag } from './FormTag'
import styles from './FormTextField.module.css'
import { roundedFieldBorder } from './roundedFieldBorder'
import { TextInput, type TextInputProps } from './TextInput'

interface FormFieldLabelProps {
  label: string
  required?: boolean
  /** two or three words about who sees the field or what it is for */
  help?: string
  /** with a text and its limit, the label shows the number of characters */
  value?: string
  maxLength?: number
  /** the id of the field it names */
  htmlFor?: string
}

export function FormFieldLabel({ label, required, help, value, maxLength, htmlFor }: FormFieldLabelProps) {
  const count = useMemo(() => (value === undefined ? 0 : countGraphemes(value)), [value])
  return (
    <div className={styles.labelRow}>
      <label className={styles.label} htmlFor={htmlFor}>
        {label}
        {required && <span className={styles.required}> *</span>}
      </label>
      {help && <FormTag text={help} color="var(--text-dim)" icon="lock_outlined" />}
      {value !== undefined && maxLength !== undefined && (
        <span className={styles.counter} data-full={count > maxLength * 0.9 ? '' : undefined}>
          {count}/{maxLength}
        </span>
      )}
    </div>
  )
}

export interface FormTextFieldProps extends Omit<TextInputProps, 'className' | 'style' | 'id' | 'label'> {
  label?: string
  required?: boolean
  help?: string
  /** the label doesn't show the number of characters */
  uncounted?: boolean
  /** before the text */
  icon?: IconName
  /** less space above and below the text */
  compact?: boolean
  align?: 'start' | 'center' | 'end'
}

export function FormTextField({
  label,
  required,
  help,
  uncounted,
  icon,
  compact,
  align,
  ...input
}: FormTextFieldProps) {
  const id = useId()
  const border = roundedFieldBorder(14)
  return (
    <div className={styles.column}>
      {label !== undefined && (
        <FormFieldLabel
          label={label}
          required={required}
          help={help}
          value={uncounted ? undefined : input.value}
          maxLength={input.maxLength}
          htmlFor={id}
        />
      )}
      <div className={icon ? `${border.className} ${styles.withIcon}` : border.className} style={border.style}>
        {icon && <Icon name={icon} size={18} className={styles.icon} />}
        <TextInput
          {...input}
          id={id}
          label={label === undefined ? input.hint : undefined}
          className={compact ? `${styles.field} ${styles.compact}` : styles.field}
          style={{ textAlign: align }}
        />
      </div>
    </div>
  )
}
