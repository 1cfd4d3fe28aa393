/*
 * Fetches the card of one agent and reads it into a typed detail, with failures worded for the
 * user.
 */
import { ApiException, apiGet, encodePathSegment, raisingCall } from '@/core/api'
import { asJsonObject } from '@/core/json'
import { type AgentCardDetail, readAgentCardDetail } from './panel/agentCardDetail'

export async function fetchAgentCard(modelId: string): Promise<AgentCardDetail> {
  const card = asJsonObject(await raisingCall('卡片加载失败', apiGet(`/agent-card/${encodePathSegment(modelId)}`)))
  // An answer that is no JSON object fails here and never reaches the reader.
  if (!card) throw new ApiException('卡片内容加载失败')
  return readAgentCardDetail(card)
}
