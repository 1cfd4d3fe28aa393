import { session } from '@/core/session'
import { NO_AGENT } from '@/shared/agents'
import type { AgentCommand } from '@/shared/commands'

const MOST = 200

/**
 * Keeps what the last chat with an agent has loaded. The next opening shows it at once, and nothing moves when the new
 * data arrives.
 */
function rememberByAgent<T>(nothing: T) {
  const known = new Map<string, T>()
  session.onUserChange(() => known.clear())
  return {
    recall: (agentId: string): T => known.get(agentId) ?? nothing,
    remember(agentId: string, value: T) {
      known.delete(agentId)
      known.set(agentId, value)
      for (const oldest of known.keys()) if (known.size > MOST) known.delete(oldest)
    },
  }
}

export const knownAgents = rememberByAgent(NO_AGENT)
export const knownCommands = rememberByAgent<readonly AgentCommand[]>([])
