/*
 * Draws a password field with a label and a button that switches between hidden and readable text.
 * The parent owns the password; the component itself only remembers whether it is visible, and
 * starts with it hidden.
 */
import { useId, useState } from 'react'
import { IconButton } from '@/ui/buttons'
import { FormFieldLabel } from '@/ui/form/FormTextField'
import { roundedFieldBorder } from '@/ui/form/roundedFieldBorder'
import { TextInput } from '@/ui/form/TextInput'
import styles from './phoneCodes.module.css'

interface PasswordInputProps {
  value: string
  onChange: (password: string) => void
  label: string
  hint?: string
  testId: string
  /** tells password managers whether to fill in a password or to save a new one */
  autoComplete?: 'new-password' | 'current-password'
}

/** A labelled password field that can show what was typed. */
export function PasswordInput(props: PasswordInputProps) {
  // The default fits forms that set a password. A form that asks for the existing one has to pass
  // `current-password`, or password managers may offer a new one instead of filling it in.
  const { value, onChange, label, hint, testId, autoComplete = 'new-password' } = props
  const [isVisible, setVisible] = useState(false)
  // Connects the label to the input. A generated id stays unique when a form shows several of
  // these fields.
  const id = useId()
  const border = roundedFieldBorder(14)
  return (
    <div>
      <FormFieldLabel label={label} htmlFor={id} />
      <div className={`${border.className} ${styles.passwordBox}`} style={border.style}>
        <TextInput
          id={id}
          value={value}
          onChange={onChange}
          hint={hint}
          type={isVisible ? 'text' : 'password'}
          autoComplete={autoComplete}
          maxLength={128}
          className={styles.password}
          testId={testId}
        />
        <IconButton
          icon={isVisible ? 'visibility' : 'visibility_off'}
          label={isVisible ? '隐藏' : '显示'}
          size={20}
          color="var(--text-dim)"
          onTap={() => setVisible(!isVisible)}
        />
      </div>
    </div>
  )
}
