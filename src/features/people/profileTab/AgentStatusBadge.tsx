/*
 * Draws a small coloured label for the review state of one of the user's own agents, with text and
 * colour taken from one table.
 */
import type { OwnAgentReview } from '@/shared/agents'
import styles from './AgentStatusBadge.module.css'

/**
 * The `Record` type makes the compiler demand an entry for each review state, so the lookup in the
 * badge needs no fallback.
 */
const LOOKS: Record<OwnAgentReview, { label: string; color: string }> = {
  reviewing: { label: '审核中', color: '#ffb800' },
  rejected: { label: '审核不通过', color: '#ff4757' },
  private: { label: '隐私', color: '#6c8ebf' },
  nomal: { label: '正常', color: '#6c8ebf' },
}

export function AgentStatusBadge({ review }: { review: OwnAgentReview }) {
  const { label, color } = LOOKS[review]
  return (
    <span className={styles.badge} style={{ color }}>
      {label}
    </span>
  )
}
