import { heardReview } from '@/shared/contentReview'
import { userProfile } from '@/shared/people/userProfile'
import { agentDetails } from './agentDetail'
import { ownAgents } from './ownAgents'

/** After an agent or a card was made, changed or checked: whatever shows it, or counts the user's agents, loads again. */
export function announceSavedAgent(agentId: string): void {
  void ownAgents.refresh()
  void userProfile.refresh()
  if (agentId) void agentDetails.of(agentId).refresh()
}

heardReview.watch((agent) => {
  if (agent && agent.kind !== 'SIM_QQ') announceSavedAgent(agent.agentId)
})
