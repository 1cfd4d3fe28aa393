import { stateHolder } from '@/core/holders'
import { heardReview } from '@/shared/contentReview'
import { userProfile } from '@/shared/people/userProfile'
import { type AgentDetail, agentDetails } from './agentDetail'
import { ownAgents } from './ownAgents'

/** The agent that was last saved, with its new details. Lists that contain it can update it. */
export const savedAgent = stateHolder<AgentDetail | undefined>(undefined)

async function tellSaved(agentId: string) {
  const detail = agentDetails.of(agentId)
  await detail.refresh()
  const { value, error } = detail.state.get()
  if (value && !error) savedAgent.set(value)
}

/** Call this after an agent or a card was created, changed or checked. Everything that shows it is reloaded. */
export function announceSavedAgent(agentId: string): void {
  void ownAgents.refresh()
  void userProfile.refresh()
  if (agentId) void tellSaved(agentId)
}

heardReview.watch((agent) => {
  if (agent && agent.kind !== 'SIM_QQ') announceSavedAgent(agent.agentId)
})
