/*
 * Draws the form's save button: `busy` and `onTap` go unchanged to the shared action button, and
 * the label is also its visible text.
 */
import { ActionButton } from '@/ui/buttons'
import styles from './form.module.css'

interface SaveButtonProps {
  label: string
  busy: boolean
  /** undefined if the form can't be sent now */
  onTap: (() => void) | undefined
}

export const SaveButton = ({ label, ...action }: SaveButtonProps) => (
  <ActionButton {...action} label={label} spinnerSize={17} className={styles.save} testId="friend-form-save">
    <span>{label}</span>
  </ActionButton>
)
