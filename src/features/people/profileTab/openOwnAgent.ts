import { router } from '@/core/router'
import { type MyAgentSummary, openAgentChat } from '@/shared/agents'
import { showReviewStatusSheet } from '@/shared/contentReview'

const STATES_IN_CHECK = [0, 2, 3]

export const isInSafetyCheck = ({ contentReviewState: state }: Pick<MyAgentSummary, 'contentReviewState'>): boolean =>
  state !== undefined && STATES_IN_CHECK.includes(state)

/** A tap on one of the user's own agents leads to what stands in its way, or to its page. */
export function openOwnAgent(agent: MyAgentSummary): void {
  const { agentId, review, cardType } = agent
  if (review === 'private' && isInSafetyCheck(agent))
    void showReviewStatusSheet({
      agentId,
      onEdit: () => void router.push('/editAgent', agentId),
      onChat: () => void openAgentChat(agentId, cardType),
    })
  else if (review === 'rejected') void router.push('/agentReview', { agentId, type: 1 })
  else void router.push('/modelInfo', agentId)
}
