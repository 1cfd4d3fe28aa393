/*
 * Draws a pair of inputs for a new password and its repetition. The parent holds both texts and
 * compares them; nothing is checked here.
 */
import { PasswordInput } from '@/shared/phoneCodes'

interface NewPasswordFieldsProps {
  password: string
  confirmation: string
  /**
   * Gets an object with just the edited field, so the parent must merge it into its state, not
   * replace the state.
   */
  onEdit: (change: { password?: string; confirmation?: string }) => void
  passwordTestId: string
  repeatTestId: string
}

export const NewPasswordFields = (props: NewPasswordFieldsProps) => (
  <>
    <PasswordInput
      label="新密码"
      hint="6～128 位"
      value={props.password}
      onChange={(password) => props.onEdit({ password })}
      testId={props.passwordTestId}
    />
    <PasswordInput
      label="再输一次"
      value={props.confirmation}
      onChange={(confirmation) => props.onEdit({ confirmation })}
      testId={props.repeatTestId}
    />
  </>
)
