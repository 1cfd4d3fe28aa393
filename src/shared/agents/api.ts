import {
  apiGet,
  apiPost,
  askList,
  askObject,
  encodePathSegment,
  envelopeCall,
  raiseApiError,
  raisingCall,
  UnclearAnswerError,
} from '@/core/api'
import type { ApiEnvelope } from '@/core/api/envelope'
import { type JsonObject, readObjectList, textOf } from '@/core/json'
import { requestAgents } from '../recommendations/api'
import { unreadableAgents } from './agentCard'
import { extractItemList, type RecommendationPage, type RecommendationQuery } from './recommendations'

/** Toggles the like. The service can't be told which state is wanted. */
export const voteAgent = (agentId: string) =>
  raisingCall('操作失败，请稍后重试', apiPost('/model/voteModel', { query: { model_id: agentId } }))

/** Returns the whole answer, for callers that need to know why there is no record. */
export const fetchAgentInfo = (agentId: string): Promise<ApiEnvelope> =>
  envelopeCall(apiGet('/model/getModelInfo', { query: { model_id: agentId }, options: { answerWithin: 20_000 } }))

/**
 * Opens a save of the card and returns it, always with its conversation id. With a request id this starts a new save,
 * without one it continues the current save.
 */
export async function playAgentCard(cardId: string, requestId?: string): Promise<JsonObject> {
  const path = `/agent-card/${encodePathSegment(cardId)}/play`
  const body = { new_save: requestId !== undefined, request_id: requestId }
  const save = await askObject('开局失败', apiPost(path, { body }))
  if (!textOf(save.conversation_id).trim()) throw new UnclearAnswerError('开局失败')
  return save
}

export const fetchMyModels = (): Promise<readonly unknown[]> =>
  askList('智能体列表加载失败', apiGet('/model/getMyModel'), '智能体列表格式异常')

export async function fetchRandomAgents(query: RecommendationQuery): Promise<RecommendationPage> {
  const answer = await requestAgents(query)
  if (!answer.success) raiseApiError(answer, '智能体推荐加载失败')
  const items = extractItemList(answer.data)
  if (!items) throw unreadableAgents()
  return { items: readObjectList(items, (item) => item), hasMore: answer.hasMore }
}

/** Reports that the user has seen a recommendation or doesn't want it. Returns whether this worked. */
export async function sendRecommendationEvent(eventType: 'IMPRESSION' | 'UNLIKE', agentId: string): Promise<boolean> {
  const id = agentId.trim()
  if (!id) return false
  try {
    const body = { model_id: id, event_type: eventType }
    return (await apiPost('/model/recommendation-event', { body })).success
  } catch {
    return false
  }
}
