import type { CSSProperties, ReactNode } from 'react'
import { SecondaryButton } from './buttons'
import { Icon, type IconName } from './Icon'
import { Spinner } from './Spinner'
import styles from './states.module.css'

/** The page is on its way: a ring in the middle of the room that is left. */
export function LoadingView({ label, message }: { label?: string; message?: string }) {
  return (
    <div className={styles.loading}>
      <Spinner label={label} />
      {label && <p className={message ? styles.title : styles.message}>{label}</p>}
      {message && <p className={styles.message}>{message}</p>}
    </div>
  )
}

interface StateLook {
  /** of the emblem; the accent of the place when left out */
  color?: string
  /** for a place inside a page rather than a page of its own */
  compact?: boolean
}

const lookOf = ({ color, compact }: StateLook) => ({
  style: color ? ({ '--tone': color } as CSSProperties) : undefined,
  'data-compact': compact ? '' : undefined,
})

interface EmptyStateViewProps extends StateLook {
  icon: IconName
  title: string
  message?: string
  /** a button under the text */
  children?: ReactNode
  testId?: string
}

export function EmptyStateView({ icon, title, message, children, testId, ...look }: EmptyStateViewProps) {
  return (
    <section className={styles.view} {...lookOf(look)} data-testid={testId}>
      <span className={styles.emblem}>
        <Icon name={icon} size={30} />
      </span>
      <h2 className={styles.title}>{title}</h2>
      {message && <p className={styles.message}>{message}</p>}
      {children && <div className={styles.action}>{children}</div>}
    </section>
  )
}

interface LoadErrorViewProps extends StateLook {
  icon?: IconName
  title?: string
  message?: string
  retryLabel?: string
  onRetry: () => void
  /** the retry is running */
  busy?: boolean
  testId?: string
}

export function LoadErrorView(props: LoadErrorViewProps) {
  const { icon = 'cloud_off', title = '加载失败', message, retryLabel = '重新加载', onRetry, busy, testId } = props
  return (
    <section className={styles.view} {...lookOf(props)} data-testid={testId} role="alert">
      <span className={`${styles.emblem} ${styles.failed}`}>
        <Icon name={icon} size={30} />
      </span>
      <h2 className={styles.title}>{title}</h2>
      {message && message !== title && <p className={styles.message}>{message}</p>}
      <div className={styles.action}>
        <SecondaryButton label={retryLabel} icon="refresh" height={40} expand={false} busy={busy} onTap={onRetry} />
      </div>
    </section>
  )
}
