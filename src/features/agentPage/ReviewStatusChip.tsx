/*
 * Shows an author how the review of an agent stands and opens the page where something can be done
 * about it. The review state picks the label and icon, a rejected agent leads to the details of
 * its review, and the kind of card decides which editor is used. When the opened page is done, the
 * data shown here is read again.
 */
import { router, usePage } from '@/core/router'
import { type AgentDetail, type AgentReviewState, ownAgents } from '@/shared/agents'
import { Icon, type IconName } from '@/ui/Icon'
import type { OpenedAgent } from './openedAgent'
import styles from './ReviewStatusChip.module.css'

const LOOKS: Record<AgentReviewState, { label: string; icon: IconName }> = {
  normal: { label: '修改智能体', icon: 'edit' },
  reviewing: { label: '审核中', icon: 'hourglass_top' },
  rejected: { label: '审核失败', icon: 'error' },
}

/** Each kind of agent has a form of its own. */
export function openAgentEditor({ modelId, cardType }: Pick<AgentDetail, 'modelId' | 'cardType'>) {
  // Agents without a card type use the plain editor, which takes the id itself instead of an
  // object.
  if (!cardType) return router.push('/editAgent', modelId)
  if (cardType === 'LIVE') return router.push('/createLiveCard', { model_id: modelId })
  return router.push('/createCard', { card_type: cardType, model_id: modelId })
}

/** Tells the author how the review of the agent stands, and leads to what can be done. */
export function ReviewStatusChip({ agent, detail }: { agent: OpenedAgent; detail: AgentDetail }) {
  const page = usePage()
  const { modelId, reviewState } = detail
  const { label, icon } = LOOKS[reviewState]
  const open = async () => {
    if (reviewState === 'rejected') await router.push('/agentReview', { agentId: modelId, type: 1 })
    else await openAgentEditor(detail)
    void ownAgents.refresh()
    // The page can be gone after the wait, so `alive` is checked only now. The user's own agents
    // are refreshed even then.
    if (page.alive && reviewState !== 'reviewing') void agent.detail.refresh()
  }
  return (
    <button type="button" className={styles.chip} data-state={reviewState} onClick={() => void open()}>
      <Icon name={icon} size={18} />
      {label}
      {reviewState !== 'reviewing' && <Icon name="chevron_right" size={16} />}
    </button>
  )
}
