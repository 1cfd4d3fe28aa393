import { type Page, router } from '@/core/router'
import { type MyAgentSummary, ownAgents } from '@/shared/agents'

const STATES_IN_CHECK = [0, 2, 3]

export const isInSafetyCheck = ({ contentReviewState: state }: Pick<MyAgentSummary, 'contentReviewState'>): boolean =>
  state !== undefined && STATES_IN_CHECK.includes(state)

/** A tap on one of the user's own agents leads to what stands in its way, or to its page. */
export async function openOwnAgent(page: Pick<Page, 'alive'>, agent: MyAgentSummary): Promise<void> {
  if (agent.review !== 'rejected') {
    void router.push('/modelInfo', agent.modelId)
    return
  }
  const isChanged = (await router.push('/agentReview', { agentId: agent.modelId, type: 1 })) === true
  if (isChanged && page.alive) void ownAgents.refresh()
}
