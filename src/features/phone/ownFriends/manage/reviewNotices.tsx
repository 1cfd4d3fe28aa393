/*
 * Shows what the reviews say about one agent: a card while it is under review or after it was
 * rejected, and a line for the checks of its texts and commands. The card goes by reviewStatus,
 * the line by what describeChecks makes of the two check states, and each renders nothing if it
 * has nothing to tell.
 */
import type { CSSProperties } from 'react'
import { agentReviewLabel, commandReviewLabel, showReviewStatusSheet } from '@/shared/contentReview'
import { TextButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { type ManagedAgent, REJECTED, REVIEWING } from './managedAgent'
import styles from './reviewNotices.module.css'

interface ReviewStatusCardProps {
  agent: ManagedAgent
  onRecords: () => void
}

/** Explains why other users can't see the agent yet. */
export function ReviewStatusCard({ agent, onRecords }: ReviewStatusCardProps) {
  const { agentId, reviewStatus, rejectReason } = agent
  if (reviewStatus === REVIEWING)
    return (
      <section className={styles.card}>
        <Icon name="hourglass_top" size={18} />
        <div>
          <h3>审核中</h3>
          <p>智能体正在审核中，审核通过后会根据公开状态展示。</p>
        </div>
      </section>
    )
  // From here on the agent is a rejected one. An agent with status 5, or without a status, has no
  // card.
  if (reviewStatus !== REJECTED) return null
  return (
    <section className={styles.card} data-rejected>
      <Icon name="error_outline" size={18} />
      <div>
        <h3>审核不通过</h3>
        <p>{`原因：${rejectReason || '未填写不通过原因'}\n可以修改后重新提交审核；认为判断有误可以申请人工复审。`}</p>
        <TextButton
          label="审核记录 / 申请人工复审"
          height={36}
          color="var(--tone)"
          onTap={onRecords}
          testId={`agent-review-${agentId}`}
        />
      </div>
    </section>
  )
}

/** Describes the safety checks in one line, with its color. Returns undefined if there is nothing to tell. */
export function describeChecks({ isPrivate, contentState, commandState }: ManagedAgent) {
  // The state of the texts counts for private agents only, that of the commands for all. The
  // places matter, because each has its own label function below.
  const states = [isPrivate ? contentState : undefined, commandState]
  // A private agent with the states 0 and 2 gets 私密·检查中 · 有指令未通过. Empty labels are filtered out
  // first, so that no separator is left over.
  const text = [agentReviewLabel(states[0], true), commandReviewLabel(states[1])].filter(Boolean).join(' · ')
  if (!text) return undefined
  // The worse state wins: 3 and 2 together give the error color, 0 and 3 amber, and 0 alone deep
  // blue.
  return { text, color: `var(--${states.includes(2) ? 'error' : states.includes(3) ? 'amber' : 'deep-blue'})` }
}

export function ContentReviewNotice({ agent, onEdit }: { agent: ManagedAgent; onEdit: () => void }) {
  const notice = describeChecks(agent)
  if (!notice) return null
  const { agentId } = agent
  return (
    <section
      className={styles.line}
      style={{ '--tone': notice.color } as CSSProperties}
      data-testid={`content-review-notice-${agentId}`}
    >
      <Icon name="policy" size={16} />
      <span>{notice.text}</span>
      <TextButton
        label="查看结果"
        height={36}
        color="var(--tone)"
        onTap={() => void showReviewStatusSheet({ agentId, kind: 'SIM_QQ', onEdit })}
      />
    </section>
  )
}
