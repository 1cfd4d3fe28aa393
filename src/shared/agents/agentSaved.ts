import { stateHolder } from '@/core/holders'
import { heardReview } from '@/shared/contentReview'
import { userProfile } from '@/shared/people/userProfile'
import { type AgentDetail, agentDetails } from './agentDetail'
import { ownAgents } from './ownAgents'

/** The agent that was saved last, as the service tells it since: lists of everybody's agents may show it, too. */
export const savedAgent = stateHolder<AgentDetail | undefined>(undefined)

async function tellSaved(agentId: string) {
  const detail = agentDetails.of(agentId)
  await detail.refresh()
  const { value, error } = detail.state.get()
  if (value && !error) savedAgent.set(value)
}

/** After an agent or a card was made, changed or checked: whatever shows it, or counts the user's agents, loads again. */
export function announceSavedAgent(agentId: string): void {
  void ownAgents.refresh()
  void userProfile.refresh()
  if (agentId) void tellSaved(agentId)
}

heardReview.watch((agent) => {
  if (agent && agent.kind !== 'SIM_QQ') announceSavedAgent(agent.agentId)
})
