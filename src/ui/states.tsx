import type { ReactNode } from 'react'
import { SecondaryButton } from './buttons'
import { Icon, type IconName } from './Icon'
import { Spinner } from './Spinner'
import styles from './states.module.css'

/** The page is on its way: a ring in the middle of the room that is left. */
export function LoadingView({ label }: { label?: string }) {
  return (
    <div className={styles.loading}>
      <Spinner label={label} />
      {label && <p className={styles.message}>{label}</p>}
    </div>
  )
}

interface EmptyStateViewProps {
  icon: IconName
  title: string
  message?: string
  /** for a place inside a page rather than a page of its own */
  compact?: boolean
  /** a button under the text */
  children?: ReactNode
  testId?: string
}

export function EmptyStateView({ icon, title, message, compact, children, testId }: EmptyStateViewProps) {
  return (
    <section className={styles.view} data-compact={compact ? '' : undefined} data-testid={testId}>
      <span className={styles.emblem}>
        <Icon name={icon} size={30} />
      </span>
      <h2 className={styles.title}>{title}</h2>
      {message && <p className={styles.message}>{message}</p>}
      {children && <div className={styles.action}>{children}</div>}
    </section>
  )
}

interface LoadErrorViewProps {
  title?: string
  message?: string
  retryLabel?: string
  onRetry: () => void
  /** the retry is running */
  busy?: boolean
  compact?: boolean
  testId?: string
}

export function LoadErrorView(props: LoadErrorViewProps) {
  const { title = '加载失败', message, retryLabel = '重新加载', onRetry, busy, compact, testId } = props
  return (
    <section className={styles.view} data-compact={compact ? '' : undefined} data-testid={testId} role="alert">
      <span className={`${styles.emblem} ${styles.failed}`}>
        <Icon name="cloud_off" size={30} />
      </span>
      <h2 className={styles.title}>{title}</h2>
      {message && <p className={styles.message}>{message}</p>}
      <div className={styles.action}>
        <SecondaryButton label={retryLabel} icon="refresh" height={40} expand={false} busy={busy} onTap={onRetry} />
      </div>
    </section>
  )
}
