import { apiPost } from '@/core/api'
import type { AgentKind } from './screenProtection'

/** Asks which of these agents are protected. Returns undefined if the service refuses. */
export async function queryScreenProtection(agentType: AgentKind, agentIds: readonly string[]): Promise<unknown> {
  const answer = await apiPost('/agent-protection/screenshot/query', { body: { agentType, agentIds } })
  return answer.success ? answer.data : undefined
}
