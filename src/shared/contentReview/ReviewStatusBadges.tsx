import type { CSSProperties } from 'react'
import { Tappable } from '@/ui/buttons'
import styles from './ReviewStatusBadges.module.css'

const AGENT_LABELS: Readonly<Record<number, string>> = { 0: '检查中', 2: '未通过', 3: '人工复核中' }
const COMMAND_LABELS: Readonly<Record<number, string>> = { 0: '有指令审核中', 2: '有指令未通过', 3: '有指令复核中' }
const COLORS: Readonly<Record<number, string>> = { 0: 'var(--accent-light)', 2: 'var(--error)', 3: 'var(--warning)' }

/** Returns undefined if the check has passed. */
export function agentReviewLabel(state: number | undefined, isPrivate: boolean): string | undefined {
  const label = AGENT_LABELS[state ?? -1]
  return label && (isPrivate ? `私密·${label}` : label)
}

/** The same for the agent's commands. */
export const commandReviewLabel = (state: number | undefined): string | undefined => COMMAND_LABELS[state ?? -1]

export interface ReviewStatusBadgesProps {
  readonly agentState: number | undefined
  /** The state of the agent's commands and rules. */
  readonly sideState: number | undefined
  readonly isPrivate?: boolean
  /** False hides the badge of the agent itself. */
  readonly showAgent?: boolean
  readonly onTap?: () => void
}

/** Shows the author that a check is running or has failed. Shows nothing if all have passed. */
export function ReviewStatusBadges(props: ReviewStatusBadgesProps) {
  const { agentState, sideState, isPrivate = false, showAgent = true, onTap } = props
  const agentText = showAgent ? agentReviewLabel(agentState, isPrivate) : undefined
  const sideText = commandReviewLabel(sideState)
  if (!agentText && !sideText) return null
  const badges = (
    <>
      {agentText && <ReviewBadge text={agentText} color={COLORS[agentState ?? 0]} testId="content-review-badge" />}
      {sideText && <ReviewBadge text={sideText} color={COLORS[sideState ?? 0]} testId="side-review-badge" />}
    </>
  )
  if (!onTap) return <span className={styles.badges}>{badges}</span>
  return (
    <Tappable label="查看检查结果" className={styles.badges} onTap={onTap}>
      {badges}
    </Tappable>
  )
}

const ReviewBadge = ({ text, color, testId }: { text: string; color: string | undefined; testId: string }) => (
  <span className={styles.badge} style={{ '--tone': color } as CSSProperties} data-testid={testId}>
    {text}
  </span>
)
