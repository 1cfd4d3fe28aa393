import type { AgentDetail } from '@/shared/agents'

/** Places on the agent's page for what other features bring. Each shows nothing until its feature is there. */

/** "卡片内容": who plays in a group or a game, and how it can end. */
export const CardContent = (_: { modelId: string }) => null

/** That this agent is always paid by tokens. */
export const TokenBillingNotice = () => null

/** What people write about the agent. */
export const AgentPosts = (_: { detail: AgentDetail }) => null
