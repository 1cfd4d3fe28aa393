import type { CSSProperties, ReactNode } from 'react'
import { SecondaryButton } from './buttons'
import { Icon, type IconName } from './Icon'
import { Spinner } from './Spinner'
import styles from './states.module.css'
import { useNetworkReturn } from './useNetworkReturn'

/** A spinner in the middle of the remaining space, while a page is loading. */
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
  /** the color of the emblem; the surrounding accent when left out */
  color?: string
  /** for a part of a page instead of a whole page */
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
  /** left out when it only repeats the title, as the words for a refusal without a reason often do */
  message?: string
  retryLabel?: string
  onRetry: () => void
  /** while retrying */
  busy?: boolean
  testId?: string
}

/** It also tries again by itself when the network returns. */
export function LoadErrorView(props: LoadErrorViewProps) {
  const { icon = 'cloud_off', title = '加载失败', message, retryLabel = '重新加载', onRetry, busy, testId } = props
  useNetworkReturn(onRetry)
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
