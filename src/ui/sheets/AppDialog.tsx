import type { ReactNode } from 'react'
import { TextButton } from '../buttons'
import { Icon, type IconName } from '../Icon'
import styles from './AppDialog.module.css'
import { type SheetOptions, showAppDialog } from './open'

export interface AppDialogProps {
  title: string
  message?: string
  /** replaces the message */
  children?: ReactNode
  /** the buttons at the bottom, usually `TextButton`s */
  actions: ReactNode
  icon?: IconName
  iconColor?: string
  testId?: string
}

export function AppDialog(props: AppDialogProps) {
  const { title, message, children, actions, icon, iconColor = 'var(--accent)', testId } = props
  return (
    <section className={styles.dialog} data-centred={icon ? '' : undefined} data-testid={testId}>
      <div className={styles.body}>
        {icon && <Icon name={icon} size={28} color={iconColor} className={styles.icon} />}
        <h2 className={styles.title}>{title}</h2>
        {children ? (
          <div className={styles.content}>{children}</div>
        ) : (
          message && <p className={`${styles.content} ${styles.message}`}>{message}</p>
        )}
      </div>
      <footer className={styles.actions}>{actions}</footer>
    </section>
  )
}

export interface DialogAction<R> {
  label: string
  value: R
  /** deletes or gives up something */
  destructive?: boolean
  /** less prominent, such as "取消" */
  quiet?: boolean
  /** another color, if it is neither of these */
  color?: string
  filled?: boolean
  icon?: IconName
  testId?: string
}

/** Shows a dialog with a question or message. Resolves to the value of the chosen button. */
export function askInDialog<R>(
  dialog: Omit<AppDialogProps, 'actions'> &
    Pick<SheetOptions, 'careful' | 'barrier' | 'dismissible'> & { actions: readonly DialogAction<R>[] },
): Promise<R | undefined> {
  const { actions, dismissible, barrier, careful = actions.some(({ destructive }) => destructive), ...texts } = dialog
  return showAppDialog<R>(
    ({ close }) => (
      <AppDialog
        {...texts}
        actions={actions.map(({ label, value, destructive, quiet, color, filled, icon, testId }) => (
          <TextButton
            key={label}
            label={label}
            testId={testId}
            icon={icon}
            filled={filled}
            color={destructive ? 'var(--error)' : quiet ? 'var(--text-secondary)' : color}
            onTap={() => close(value)}
          />
        ))}
      />
    ),
    { dismissible, barrier, careful },
  )
}

interface DialogQuestion extends Omit<Parameters<typeof askInDialog>[0], 'actions'> {
  /** the label of the button that confirms */
  yes: string
  no?: string
  /** deletes or gives up something */
  destructive?: boolean
  filled?: boolean
  yesTestId?: string
}

/** Asks for a yes or no. Closing the dialog means no. */
export async function confirmInDialog(question: DialogQuestion): Promise<boolean> {
  const { yes, no = '取消', destructive, filled, yesTestId, ...dialog } = question
  const answer = await askInDialog({
    ...dialog,
    actions: [
      { label: no, value: false, quiet: true },
      { label: yes, value: true, destructive, filled, testId: yesTestId },
    ],
  })
  return answer === true
}
