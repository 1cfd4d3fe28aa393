import { apiGet, apiPost, askObject, encodePathSegment } from '@/core/api'
import { type JsonObject, readText } from '@/core/json'
import { type AgentCardDetail, readAgentCardDetail } from './panel/agentCardDetail'
import type { PlayCardKind } from './play/playCard'

export async function fetchAgentCard(agentId: string): Promise<AgentCardDetail> {
  const call = apiGet(`/agent-card/${encodePathSegment(agentId)}`)
  return readAgentCardDetail(await askObject('卡片加载失败', call, '卡片内容加载失败'))
}

/** The answer is read by `readPlayCard`. */
export const fetchPlayCard = (agentId: string): Promise<JsonObject> =>
  askObject('卡片加载失败', apiGet(`/agent-card/${encodePathSegment(agentId)}/edit`))

/** The answer is read by `readLiveCard`. */
export const fetchLiveCard = (agentId: string): Promise<JsonObject> =>
  askObject('直播卡加载失败', apiGet(`/live-card/${encodePathSegment(agentId)}/edit`))

export interface SavedCard {
  /** Empty if the service doesn't send it. */
  readonly agentId: string
  readonly pendingReview: boolean
}

const readSavedCard = ({ model_id: agentId, pending_review: pendingReview }: JsonObject): SavedCard => ({
  agentId: readText(agentId),
  pendingReview: pendingReview === true,
})

/** `card` is made by `playCardToJson`. Requests with the same id only create one card. */
export async function savePlayCard(card: JsonObject, requestId: string): Promise<SavedCard> {
  const body = { ...card, request_id: requestId }
  return readSavedCard(await askObject('卡片保存失败', apiPost('/agent-card/save', { body })))
}

/** `card` is made by `liveCardToJson`. */
export async function saveLiveCard(card: JsonObject, requestId: string): Promise<SavedCard> {
  const body = { ...card, request_id: requestId }
  return readSavedCard(await askObject('直播卡保存失败', apiPost('/live-card/save', { body })))
}

/**
 * Lets the AI write a card, which may take minutes. Requests with the same id are only paid once. The answer is read by
 * `applyCardContent`.
 */
export const draftPlayCard = (kind: PlayCardKind, theme: string, requestId: string): Promise<JsonObject> => {
  const body = { card_type: kind, theme, request_id: requestId }
  const call = apiPost('/agent-card/draft', { body, options: { receiveTimeout: 120_000 } })
  return askObject('AI 帮写失败，请稍后再试', call)
}
