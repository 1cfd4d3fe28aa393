/*
 * Lays out a sign-in field as a row with an icon, the input and an optional element at its end,
 * plus a divider between such rows.
 */
import type { ReactNode } from 'react'
import { TextInput, type TextInputProps } from '@/ui/form/TextInput'
import { Icon, type IconName } from '@/ui/Icon'
import styles from './AuthInputField.module.css'

interface AuthInputFieldProps extends Omit<TextInputProps, 'className' | 'style' | 'label' | 'id'> {
  hint: string
  icon: IconName
  /** Shown at the end of the line. */
  suffix?: ReactNode
}

/**
 * `hint` stays within `input`, so it is passed on and also serves as the label.
 */
export const AuthInputField = ({ icon, suffix, ...input }: AuthInputFieldProps) => (
  <div className={styles.row}>
    <Icon name={icon} size={20} className={styles.icon} />
    <TextInput {...input} label={input.hint} className={styles.input} />
    {suffix}
  </div>
)

export const FieldDivider = () => <hr className={styles.divider} />
