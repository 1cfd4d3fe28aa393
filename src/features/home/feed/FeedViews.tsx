/*
 * Provides the pages that the feed shows instead of cards while it loads, when it fails or is
 * empty, and after its last card. All of them are built on the same section, and those that offer
 * another try share one button. They don't decide when they appear; texts and callbacks come from
 * the feed page.
 */
import type { ReactNode } from 'react'
import { Icon } from '@/ui/Icon'
import { useNetworkReturn } from '@/ui/useNetworkReturn'
import styles from './FeedViews.module.css'

interface FeedPillButtonProps {
  label: string
  onTap: () => void
}

const FeedPillButton = ({ label, onTap }: FeedPillButtonProps) => (
  <button type="button" className={styles.pill} onClick={onTap}>
    {label}
  </button>
)

interface MiddleProps {
  children: ReactNode
  testId: string
  /** Only shows the view after a moment, because loading has usually ended by then. */
  isPatient?: boolean
}

/**
 * The delay isn't made here: isPatient only sets an attribute for the style sheet, so there is no
 * timer to clear.
 */
const Middle = ({ children, testId, isPatient }: MiddleProps) => (
  <section className={styles.view} data-patient={isPatient || undefined} data-testid={testId}>
    {children}
  </section>
)

export const FeedLoadingView = () => (
  <Middle testId="feed-loading" isPatient>
    <span className={styles.sweep} />
    <p role="status">正在召唤智能体...</p>
  </Middle>
)

export const FeedLoadingMoreView = () => (
  <Middle testId="feed-loading-more">
    <span className={styles.ring} />
    <p className={styles.small} role="status">
      加载更多...
    </p>
  </Middle>
)

/**
 * Passes onRetry to useNetworkReturn as well, so that a returning connection can reload the feed
 * without a tap. The error view after the last card has only its button.
 */
export function FeedErrorView({ message, onRetry }: { message: string; onRetry: () => void }) {
  useNetworkReturn(onRetry)
  return (
    <Middle testId="feed-error">
      <Icon name="error_outline" size={56} />
      <p role="alert">{message}</p>
      <FeedPillButton label="重新加载" onTap={onRetry} />
    </Middle>
  )
}

export const FeedEmptyView = ({ onRefresh }: { onRefresh: () => void }) => (
  <Middle testId="feed-empty">
    <Icon name="explore_outlined" size={56} />
    <p>没有匹配当前偏好的智能体</p>
    <FeedPillButton label="刷新试试" onTap={onRefresh} />
  </Middle>
)

/** Shown after the last card. */
export const FeedEndErrorView = ({ message, onRetry }: { message: string; onRetry: () => void }) => (
  <Middle testId="feed-end-error">
    <p className={styles.small} role="alert">
      {message}
    </p>
    <FeedPillButton label="重新加载" onTap={onRetry} />
  </Middle>
)
