import type { ReactNode } from 'react'
import { FieldFault } from '@/ui/form/FormErrorBanner'
import { TextInput, type TextInputProps } from '@/ui/form/TextInput'
import { Icon, type IconName } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import styles from './passwordPieces.module.css'

export const PasswordCard = ({ children }: { children: ReactNode }) => (
  <div className={`${styles.card} ${styles.fields}`}>{children}</div>
)

export const PasswordHeaderCard = ({ icon, title, body }: { icon: IconName; title: string; body: string }) => (
  <div className={`${styles.card} ${styles.header}`}>
    <span className={styles.headerIcon}>
      <Icon name={icon} size={30} />
    </span>
    <div>
      <h2 className={styles.headerTitle}>{title}</h2>
      <p className={styles.headerBody}>{body}</p>
    </div>
  </div>
)

/** An account on one line. A long one is cut off at the end. */
export function AccountRow(props: { icon: IconName; label: string; account: string; verified?: boolean }) {
  const { icon, label, account, verified } = props
  return (
    <div className={`${styles.card} ${styles.account}`} data-verified={verified ? '' : undefined}>
      <span className={styles.accountIcon}>
        <Icon name={icon} size={21} />
      </span>
      <span className={styles.accountLabel}>{label}</span>
      <span className={styles.accountText}>{account}</span>
    </div>
  )
}

export const FieldSectionLabel = ({ label, note }: { label: string; note: string }) => (
  <div className={styles.fieldLabel}>
    <h3>{label}</h3>
    <span>{note}</span>
  </div>
)

interface PasswordInputRowProps extends Omit<TextInputProps, 'className' | 'style' | 'label' | 'id'> {
  hint: string
  icon: IconName
  /** The error below the field. */
  error?: string
  /** For passwords: whether the text is readable, and the button that changes this. */
  shown?: boolean
  onToggleShown?: () => void
}

export function PasswordInputRow({ icon, error, shown, onToggleShown, ...input }: PasswordInputRowProps) {
  return (
    <div>
      <div className={styles.inputRow}>
        <Icon name={icon} size={21} color="var(--accent-light)" />
        <TextInput
          {...input}
          label={input.hint}
          type={onToggleShown && !shown ? 'password' : 'text'}
          className={styles.input}
        />
        {onToggleShown && (
          <button
            type="button"
            className={styles.toggle}
            aria-label={shown ? '隐藏' : '显示'}
            title={shown ? '隐藏' : '显示'}
            onClick={onToggleShown}
          >
            <Icon name={shown ? 'visibility' : 'visibility_off'} size={21} />
          </button>
        )}
      </div>
      <FieldFault message={error} />
    </div>
  )
}

interface PasswordPrimaryButtonProps {
  label: string
  busyLabel: string
  enabled: boolean
  busy: boolean
  testId: string
  onTap: () => void
}

export function PasswordPrimaryButton(props: PasswordPrimaryButtonProps) {
  const { label, busyLabel, enabled, busy, testId, onTap } = props
  return (
    <button
      type="button"
      className={styles.primary}
      disabled={!enabled}
      aria-busy={busy}
      data-testid={testId}
      onClick={onTap}
    >
      {busy && <Spinner size={18} color="#fff" />}
      {busy ? busyLabel : label}
    </button>
  )
}

export const PasswordOtherWay = ({ label, testId, onTap }: { label: string; testId: string; onTap: () => void }) => (
  <button type="button" className={styles.otherWay} data-testid={testId} onClick={onTap}>
    {label}
  </button>
)

export const PasswordNoteCard = ({ text }: { text: string }) => (
  <p className={styles.note}>
    <Icon name="info_outlined" size={20} color="var(--accent-light)" />
    {text}
  </p>
)
