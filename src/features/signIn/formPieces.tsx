/*
 * Small building blocks for the sign-in forms: a card, an error banner, two buttons and a card
 * that explains phone binding. They take what they show and whom to call from their props; only
 * the banner remembers something, namely its last message.
 */
import { type ReactNode, useRef } from 'react'
import { ActionButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import styles from './formPieces.module.css'

/** Frosted glass that holds the fields of a form. */
export const FormCard = ({ children }: { children: ReactNode }) => <div className={styles.card}>{children}</div>

/** Grows in when there is something to say. */
export function FormErrorBanner({ message }: { message: string | undefined }) {
  // On its way out it still shows what it said.
  const last = useRef(message)
  // Only a missing message keeps the old text. After "A" and then undefined the paragraph still
  // reads "A", while data-shown is gone and screen readers are told to skip it.
  last.current = message ?? last.current
  return (
    <div className={styles.errorRoom} data-shown={message ? '' : undefined}>
      <div className={styles.errorClip}>
        <p className={styles.error} role="alert" aria-hidden={!message}>
          <Icon name="error_outline" size={18} />
          <span>{last.current}</span>
        </p>
      </div>
    </div>
  )
}

interface PrimaryActionButtonProps {
  label: string
  onPressed: () => void
  /**
   * Passed on to ActionButton, which gets the label as well as the visible text.
   */
  busy: boolean
  testId?: string
}

export const PrimaryActionButton = ({ label, onPressed, busy, testId }: PrimaryActionButtonProps) => (
  <ActionButton label={label} busy={busy} ring={22} className={styles.action} testId={testId} onTap={onPressed}>
    <span>{label}</span>
  </ActionButton>
)

interface RoundBackButtonProps {
  onTap: () => void
  disabled?: boolean
  testId?: string
}

/**
 * The explicit button type keeps a tap from submitting a form around it. As there is only an icon
 * inside, the aria-label gives the button its name.
 */
export const RoundBackButton = ({ onTap, disabled, testId }: RoundBackButtonProps) => (
  <button
    type="button"
    className={styles.back}
    aria-label="返回"
    title="返回"
    disabled={disabled}
    data-testid={testId}
    onClick={onTap}
  >
    <Icon name="arrow_back_ios_new" size={18} />
  </button>
)

/** Why a number must be bound, in a few words. */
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
