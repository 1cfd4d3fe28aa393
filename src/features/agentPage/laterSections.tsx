import type { AgentDetail } from '@/shared/agents'

/** Places on the agent's page for what other features bring. Each shows nothing until its feature is there. */

/** What people write about the agent. */
export const AgentPosts = (_: { detail: AgentDetail }) => null
