import { ActionButton } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import styles from './FormButtons.module.css'

interface FormMainButtonProps {
  label: string
  icon: IconName
  onTap?: () => void
  /** shows a spinner instead of the content and ignores taps */
  busy?: boolean
  /** stands beside the spinner */
  busyLabel?: string
  /** the gradient from left to right, instead of the usual one */
  colors?: readonly [string, ...string[]]
  testId?: string
}

/** The main button of a form: save, submit. */
export function FormMainButton({
  icon,
  colors = ['var(--form-button)', 'var(--form-button-deep)'],
  ...action
}: FormMainButtonProps) {
  const last = colors[colors.length - 1]
  return (
    <ActionButton
      {...action}
      spinnerSize={20}
      className={styles.main}
      style={{
        background: colors.length > 1 ? `linear-gradient(90deg, ${colors.join(', ')})` : last,
        boxShadow: `0 6px 20px color-mix(in srgb, ${last} 35%, transparent)`,
      }}
    >
      <Icon name={icon} size={19} />
      <span className={styles.label}>{action.label}</span>
    </ActionButton>
  )
}

type FormSecondaryButtonProps = Omit<FormMainButtonProps, 'colors'>

export const FormSecondaryButton = ({ icon, ...action }: FormSecondaryButtonProps) => (
  <ActionButton {...action} className={styles.secondary}>
    <Icon name={icon} size={18} />
    <span className={styles.label}>{action.label}</span>
  </ActionButton>
)

interface FormIconButtonProps {
  icon: IconName
  /** for screen readers and the tooltip */
  label: string
  onTap?: () => void
  testId?: string
}

/** A small button inside a form, such as the one that removes an entry. */
export const FormIconButton = ({ icon, ...action }: FormIconButtonProps) => (
  <ActionButton {...action} title={action.label} className={styles.icon}>
    <Icon name={icon} size={18} />
  </ActionButton>
)
