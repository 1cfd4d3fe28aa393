import { apiGet, apiPost, askObject, encodePathSegment } from '@/core/api'
import { type JsonObject, readText } from '@/core/json'
import { type AgentCardDetail, readAgentCardDetail } from './panel/agentCardDetail'
import type { PlayCardKind } from './play/playCard'

export async function fetchAgentCard(agentId: string): Promise<AgentCardDetail> {
  const call = apiGet(`/agent-card/${encodePathSegment(agentId)}`)
  return readAgentCardDetail(await askObject('卡片加载失败', call, '卡片内容加载失败'))
}

/** For `readPlayCard`. */
export const fetchPlayCard = (agentId: string): Promise<JsonObject> =>
  askObject('卡片加载失败', apiGet(`/agent-card/${encodePathSegment(agentId)}/edit`))

/** For `readLiveCard`. */
export const fetchLiveCard = (agentId: string): Promise<JsonObject> =>
  askObject('直播卡加载失败', apiGet(`/live-card/${encodePathSegment(agentId)}/edit`))

export interface SavedCard {
  /** Empty when the service doesn't say. */
  readonly agentId: string
  readonly pendingReview: boolean
}

const readSavedCard = ({ model_id: agentId, pending_review: pendingReview }: JsonObject): SavedCard => ({
  agentId: readText(agentId),
  pendingReview: pendingReview === true,
})

/** Made by `playCardToJson`. With the same request id it is the same card, however often it is sent. */
export async function savePlayCard(card: JsonObject, requestId: string): Promise<SavedCard> {
  const body = { ...card, request_id: requestId }
  return readSavedCard(await askObject('卡片保存失败', apiPost('/agent-card/save', { body })))
}

/** Made by `liveCardToJson`. */
export async function saveLiveCard(card: JsonObject, requestId: string): Promise<SavedCard> {
  const body = { ...card, request_id: requestId }
  return readSavedCard(await askObject('直播卡保存失败', apiPost('/live-card/save', { body })))
}

/** The AI takes its time. With the same request id it is paid once. For `applyCardContent`. */
export const draftPlayCard = (kind: PlayCardKind, theme: string, requestId: string): Promise<JsonObject> => {
  const body = { card_type: kind, theme, request_id: requestId }
  const call = apiPost('/agent-card/draft', { body, options: { receiveTimeout: 120_000 } })
  return askObject('AI 帮写失败，请稍后再试', call)
}
