import type { ReactNode } from 'react'
import { ActionButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import styles from './formPieces.module.css'

/** A card of frosted glass around the fields of a form. */
export const FormCard = ({ children }: { children: ReactNode }) => <div className={styles.card}>{children}</div>

interface PrimaryActionButtonProps {
  label: string
  onTap: () => void
  busy: boolean
  testId?: string
}

export const PrimaryActionButton = ({ label, onTap, busy, testId }: PrimaryActionButtonProps) => (
  <ActionButton label={label} busy={busy} spinnerSize={22} className={styles.action} testId={testId} onTap={onTap}>
    <span>{label}</span>
  </ActionButton>
)

/** The title of both pages on which a phone number is bound. `subtitle` says why the user sees the page. */
export const BindingTitle = ({ subtitle }: { subtitle: string }) => (
  <header>
    <h1 className={styles.bindingTitle}>绑定手机号</h1>
    <p className={styles.bindingSubtitle}>{subtitle}</p>
  </header>
)

/** Explains why a phone number must be bound. */
export const PhoneBindReasonCard = ({ maxAccounts }: { maxAccounts: number }) => (
  <aside className={styles.reason}>
    <span className={styles.reasonIcon}>
      <Icon name="shield_outlined" size={18} />
    </span>
    <div>
      <h2 className={styles.reasonTitle}>为什么要绑定手机号？</h2>
      <p className={styles.reasonText}>
        按照网络实名制的要求，聊天和发布内容的账号需要绑定手机号。绑定后第三方登录失效时，也可以用手机号验证码直接登录。一个手机号最多可以绑定{' '}
        {maxAccounts} 个账号，登录时可以选择。
      </p>
    </div>
  </aside>
)
