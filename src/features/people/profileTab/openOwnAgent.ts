/*
 * Decides where a tap on one of the user's own agents leads, judged by its review and the state of
 * its content check.
 */
import { router } from '@/core/router'
import { type MyAgentSummary, openAgentChat } from '@/shared/agents'
import { showReviewStatusSheet } from '@/shared/contentReview'

const STATES_IN_CHECK = [0, 2, 3]

/**
 * A missing state counts as not being checked. The card uses the same test, so its badge and the
 * tap agree.
 */
export const isInSafetyCheck = ({ contentReviewState: state }: Pick<MyAgentSummary, 'contentReviewState'>): boolean =>
  state !== undefined && STATES_IN_CHECK.includes(state)

/** Opens the check or review that keeps the agent from being public, or else the agent's page. */
export function openOwnAgent(agent: MyAgentSummary): void {
  const { agentId, review, cardType } = agent
  // Applies to private agents only: state 3 opens the sheet, while state 1 falls through to the
  // agent's page.
  if (review === 'private' && isInSafetyCheck(agent))
    void showReviewStatusSheet({
      agentId,
      onEdit: () => void router.push('/editAgent', agentId),
      onChat: () => void openAgentChat(agentId, cardType),
    })
  else if (review === 'rejected') void router.push('/agentReview', { agentId, type: 1 })
  else void router.push('/modelInfo', agentId)
}
