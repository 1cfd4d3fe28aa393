import { session } from '@/core/session'
import { type AgentDetail, NO_AGENT } from '@/shared/agents'

const MOST = 200
const known = new Map<string, AgentDetail>()

session.onUserChange(() => known.clear())

/** What the last chat with this agent knew of it: a chat that is opened again begins with its background. */
export const recallAgent = (agentId: string): AgentDetail => known.get(agentId) ?? NO_AGENT

export function rememberAgent(agentId: string, agent: AgentDetail) {
  known.delete(agentId)
  known.set(agentId, agent)
  for (const oldest of known.keys()) if (known.size > MOST) known.delete(oldest)
}
