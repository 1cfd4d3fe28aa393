import { apiPost } from '@/core/api'
import type { AgentKind } from './screenProtection'

/** Which of these agents may not be photographed; nothing when the service refuses to say. */
export async function queryScreenProtection(agentType: AgentKind, agentIds: readonly string[]): Promise<unknown> {
  const answer = await apiPost('/agent-protection/screenshot/query', { body: { agentType, agentIds } })
  return answer.success ? answer.data : undefined
}
