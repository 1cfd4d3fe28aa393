import type { AgentDetail } from '@/shared/agents'

/** The place of what people write about the agent; it shows nothing until there are posts. */
export const AgentPosts = (_: { detail: AgentDetail }) => null
