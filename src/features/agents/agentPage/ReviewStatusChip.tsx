/*
 * Shows one of three looks for the review state and picks the action for a tap. Everything but a
 * rejection goes to `agent.edit`, even while a review is running.
 */
import { router, usePage } from '@/core/router'
import type { AgentDetail, AgentReviewState } from '@/shared/agents'
import { Icon, type IconName } from '@/ui/Icon'
import type { OpenedAgent } from './openedAgent'
import styles from './ReviewStatusChip.module.css'

/**
 * The `Record` type demands a look for each state, so adding a state without one fails to compile.
 */
const LOOKS: Record<AgentReviewState, { label: string; icon: IconName }> = {
  normal: { label: '修改智能体', icon: 'edit' },
  reviewing: { label: '审核中', icon: 'hourglass_top' },
  rejected: { label: '审核失败', icon: 'error' },
}

/** Shows the author the state of the review. A tap opens the form, or the reasons for a rejection. */
export function ReviewStatusChip({ agent, detail }: { agent: OpenedAgent; detail: AgentDetail }) {
  const page = usePage()
  const { agentId, reviewState } = detail
  const { label, icon } = LOOKS[reviewState]
  const open = async () => {
    if (reviewState !== 'rejected') return agent.edit(detail)
    await router.push('/agentReview', { agentId, type: 1 })
    // The review page may have changed the state, so the details are loaded again on return,
    // unless this page was closed in the meantime.
    if (page.alive) void agent.detail.refresh()
  }
  return (
    <button type="button" className={styles.chip} data-state={reviewState} onClick={() => void open()}>
      <Icon name={icon} size={18} />
      {label}
      {reviewState !== 'reviewing' && <Icon name="chevron_right" size={16} />}
    </button>
  )
}
