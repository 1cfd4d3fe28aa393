/*
 * Loads the log of an agent's reviews and sends an author's appeal. Both requests go through
 * raisingCall with a message for the user.
 */
import { ApiException, apiGet, apiPost, raisingCall } from '@/core/api'
import { isAbsent } from '@/core/json'
import { type ReviewRecord, readReviewRecords } from './reviewRecords'

export async function fetchReviewRecords(agentId: string): Promise<readonly ReviewRecord[]> {
  const fallback = '审核结果加载失败，请稍后重试'
  const data = await raisingCall(fallback, apiGet('/model/getAuditList', { query: { model_id: agentId } }))
  // An absent answer means no rejections, but any other value that isn't a list counts as a
  // failure.
  if (isAbsent(data)) return []
  if (!Array.isArray(data)) throw new ApiException(fallback)
  return readReviewRecords(data)
}

/** Asks for a review by a person. */
export async function submitAppeal(agentId: string, reason: string): Promise<void> {
  const call = apiPost('/model/submitAudit', { body: { model_id: agentId, content: reason } })
  await raisingCall('提交失败，请稍后重试', call)
}
