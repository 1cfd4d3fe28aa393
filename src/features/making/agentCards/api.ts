import { ApiException, apiGet, apiPost, encodePathSegment, raisingCall } from '@/core/api'
import { asJsonObject, type JsonObject, readText } from '@/core/json'
import type { LiveCard } from './live/liveCard'
import { liveCardToJson } from './live/liveCard'
import { type AgentCardDetail, readAgentCardDetail } from './panel/agentCardDetail'
import { type PlayCard, type PlayCardKind, playCardToJson } from './play/playCard'

async function askForObject(fallback: string, call: Promise<unknown>): Promise<JsonObject> {
  const object = asJsonObject(await call)
  if (!object) throw new ApiException(fallback)
  return object
}

export async function fetchAgentCard(modelId: string): Promise<AgentCardDetail> {
  const call = raisingCall('卡片加载失败', apiGet(`/agent-card/${encodePathSegment(modelId)}`))
  return readAgentCardDetail(await askForObject('卡片内容加载失败', call))
}

/** For `readPlayCard`. */
export const fetchPlayCard = (modelId: string): Promise<JsonObject> =>
  askForObject('卡片加载失败', raisingCall('卡片加载失败', apiGet(`/agent-card/${encodePathSegment(modelId)}/edit`)))

/** For `readLiveCard`. */
export const fetchLiveCard = (modelId: string): Promise<JsonObject> =>
  askForObject('直播卡加载失败', raisingCall('直播卡加载失败', apiGet(`/live-card/${encodePathSegment(modelId)}/edit`)))

export interface SavedCard {
  /** Empty when the service doesn't say. */
  readonly modelId: string
  readonly pendingReview: boolean
}

const readSavedCard = ({ model_id: modelId, pending_review: pendingReview }: JsonObject): SavedCard => ({
  modelId: readText(modelId),
  pendingReview: pendingReview === true,
})

/** With the same request id it is the same card, however often it is sent. */
export async function savePlayCard(card: PlayCard, modelId: string, requestId: string): Promise<SavedCard> {
  const body = { ...playCardToJson(card, modelId), request_id: requestId }
  const call = raisingCall('卡片保存失败', apiPost('/agent-card/save', { body }))
  return readSavedCard(await askForObject('卡片保存失败', call))
}

export async function saveLiveCard(card: LiveCard, modelId: string, requestId: string): Promise<SavedCard> {
  const body = { ...liveCardToJson(card, modelId), request_id: requestId }
  const call = raisingCall('直播卡保存失败', apiPost('/live-card/save', { body }))
  return readSavedCard(await askForObject('直播卡保存失败', call))
}

/** The AI takes its time. With the same request id it is paid once. For `applyCardContent`. */
export const draftPlayCard = (kind: PlayCardKind, theme: string, requestId: string): Promise<JsonObject> => {
  const body = { card_type: kind, theme, request_id: requestId }
  const call = apiPost('/agent-card/draft', { body, options: { receiveTimeout: 120_000 } })
  const failure = 'AI 帮写失败，请稍后再试'
  return askForObject(failure, raisingCall(failure, call))
}
