import type { ReactNode } from 'react'
import { TextButton } from '../buttons'
import { Icon, type IconName } from '../Icon'
import styles from './AppDialog.module.css'
import { type SheetOptions, showAppDialog } from './open'

export interface AppDialogProps {
  title: string
  message?: string
  /** in place of the message */
  children?: ReactNode
  /** buttons at the bottom: `TextButton`s as a rule */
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
  /** the quiet one, such as "取消" */
  quiet?: boolean
  /** of its own, for what is neither */
  color?: string
  filled?: boolean
  icon?: IconName
  testId?: string
}

/** Asks or tells something in a dialog and answers the value of the button that was tapped. */
export function askInDialog<R>(
  dialog: Omit<AppDialogProps, 'actions'> &
    Pick<SheetOptions, 'careful' | 'barrier'> & { actions: readonly DialogAction<R>[]; dismissible?: boolean },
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
  /** what the button says that does it */
  yes: string
  no?: string
  /** deletes or gives up something */
  destructive?: boolean
  filled?: boolean
  yesTestId?: string
}

/** Asks whether to go on. Whoever closes the dialog has said no. */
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
