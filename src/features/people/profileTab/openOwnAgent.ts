import { type Page, router } from '@/core/router'
import { type MyAgentSummary, ownAgents } from '@/shared/agents'
import { showReviewStatusSheet } from '@/shared/contentReview'

const STATES_IN_CHECK = [0, 2, 3]

export const isInSafetyCheck = ({ contentReviewState: state }: Pick<MyAgentSummary, 'contentReviewState'>): boolean =>
  state !== undefined && STATES_IN_CHECK.includes(state)

/** A tap on one of the user's own agents leads to what stands in its way, or to its page. */
export async function openOwnAgent(page: Pick<Page, 'alive'>, agent: MyAgentSummary): Promise<void> {
  const { agentId, review } = agent
  const reload = () => void (page.alive && ownAgents.refresh())
  if (review === 'private' && isInSafetyCheck(agent)) {
    // It begins when the sheet has closed, so the list is loaded again after it too.
    const edit = () => void router.push('/editAgent', agentId).then(reload)
    await showReviewStatusSheet({ agentId, onEdit: edit })
    reload()
  } else if (review === 'rejected') {
    if ((await router.push('/agentReview', { agentId, type: 1 })) === true) reload()
  } else void router.push('/modelInfo', agentId)
}
