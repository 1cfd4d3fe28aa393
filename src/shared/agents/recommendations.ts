import { apiGet, apiPost, envelopeCall, raiseApiError } from '@/core/api'
import { asJsonObject, type JsonObject, readObjectList } from '@/core/json'
import { prefs } from '@/platform/prefs'
import type { CardType } from '@/shared/records/kinds'
import { unreadableAgents } from './agentCard'

/** One answer of the recommendations; each list reads its own kind of card from the items. */
export interface RecommendationPage {
  readonly items: readonly JsonObject[]
  /** Undefined when the service doesn't say: then a full page means that there may be more. */
  readonly hasMore: boolean | undefined
}

export interface RecommendationQuery {
  /** From 1. */
  readonly page: number
  /** "男" or "女"; left out for everybody. */
  readonly gender?: string
  readonly tag?: string
  /** How often the list was asked for anew; the service shuffles with it. */
  readonly batch: number
  readonly sort?: string
  readonly cardType?: CardType
}

export const RECOMMENDATIONS_PER_PAGE = 10

const PERSONALIZED_KEY = 'personalized_recommendation_enabled'

export const isPersonalizedRecommendationEnabled = async (): Promise<boolean> =>
  (await prefs.readBool(PERSONALIZED_KEY)) ?? true

/** Who switched personal recommendations off still gets an order that was asked for, such as the newest first. */
export function recommendationSort(requested: string | undefined, isPersonalized: boolean): string | undefined {
  const sort = requested?.trim()
  return isPersonalized || (sort && sort !== 'recommend') ? sort : 'neutral'
}

/** Lists come bare or inside an object, under a name that differs from one request to the next. */
export function extractItemList(data: unknown): unknown[] | undefined {
  if (Array.isArray(data)) return data
  const object = asJsonObject(data)
  return [object?.items, object?.list, object?.records].find(Array.isArray)
}

const PATIENCE = { sendTimeout: 12_000, receiveTimeout: 12_000 }

export async function fetchRandomAgents(query: RecommendationQuery): Promise<RecommendationPage> {
  const { page, gender = '全部', tag = '全部', batch, cardType } = query
  const sort = recommendationSort(query.sort, await isPersonalizedRecommendationEnabled())
  const answer = await envelopeCall(
    apiGet('/model/random-list', {
      query: {
        page,
        size: RECOMMENDATIONS_PER_PAGE,
        gender,
        tag,
        sort: sort || undefined,
        recommendation_batch: batch > 0 ? batch : undefined,
        card_type: cardType,
      },
      options: PATIENCE,
    }),
  )
  if (!answer.success) raiseApiError(answer, '智能体推荐加载失败')
  const items = extractItemList(answer.data)
  if (!items) throw unreadableAgents()
  return { items: readObjectList(items, (item) => item), hasMore: answer.hasMore }
}

/** Tells the service what was seen or unwanted; answers whether it took that. Never fails. */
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
