/*
 * Asks the service how the safety check of an agent stands and sends the author's appeal against a
 * rejection. Both requests name the agent by kind and id, and both handle a missing endpoint apart
 * from other failures.
 */
import { ApiException, apiGet, apiPost, envelopeCall, raisingCall } from '@/core/api'
import { isEndpointMissing } from '@/core/refusals'
import { type AgentKind, type ContentReviewStatus, parseContentReviewStatus } from './contentReview'

export interface ReviewedAgent {
  readonly agentId: string
  /** "ORDINARY" by default. */
  readonly kind?: AgentKind
}

/** Returns undefined if the service knows of no check. */
export async function fetchReviewStatus(
  { agentId, kind = 'ORDINARY' }: ReviewedAgent,
  signal?: AbortSignal,
): Promise<ContentReviewStatus | undefined> {
  // Without an id there is nothing to ask for, so no request is sent.
  if (!agentId.trim()) return undefined
  const query = { agent_type: kind, agent_id: agentId.trim() }
  try {
    const { success, data } = await envelopeCall(apiGet('/agent/content-review/status', { query, signal }))
    return success ? parseContentReviewStatus(data) : undefined
  } catch (error) {
    // A missing endpoint means that no check is known. Other errors reach the caller, so
    // `followReview` can ask again after a lost connection.
    if (isEndpointMissing(error)) return undefined
    throw error
  }
}

/** Asks for a manual review of a rejected agent. */
export async function sendAppeal({ agentId, kind = 'ORDINARY' }: ReviewedAgent, reason: string): Promise<void> {
  const body = { agent_type: kind, agent_id: agentId, reason }
  const refusal = '申请提交失败，请稍后再试'
  try {
    await raisingCall(refusal, apiPost('/agent/content-review/appeal', { body }))
  } catch (error) {
    throw isEndpointMissing(error) ? new ApiException('当前版本暂不支持在这里申请复审，请稍后再试') : error
  }
}
