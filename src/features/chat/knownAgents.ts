import { session } from '@/core/session'
import { type ChatAgentInfo, NO_AGENT } from './records/agentInfo'

const MOST = 200
const known = new Map<string, ChatAgentInfo>()

session.onUserChange(() => known.clear())

/** What the last chat with this agent knew of it: a chat that is opened again begins with its background. */
export const recallAgent = (agentId: string): ChatAgentInfo => known.get(agentId) ?? NO_AGENT

export function rememberAgent(agentId: string, agent: ChatAgentInfo) {
  known.delete(agentId)
  known.set(agentId, agent)
  for (const oldest of known.keys()) if (known.size > MOST) known.delete(oldest)
}
