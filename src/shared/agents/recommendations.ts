import { asJsonObject, type JsonObject } from '@/core/json'
import type { CardType } from '@/shared/records/kinds'

/** One page of recommendations. Each list reads its own kind of card from the items. */
export interface RecommendationPage {
  readonly items: readonly JsonObject[]
  /** Undefined if the service doesn't say. A full page then means that there may be more. */
  readonly hasMore: boolean | undefined
}

export interface RecommendationQuery {
  /** Starts at 1. */
  readonly page: number
  /** "男" or "女"; undefined for everybody. */
  readonly gender?: string
  readonly tag?: string
  /** How often the user has refreshed the list. The service shuffles the agents by this number. */
  readonly batch: number
  readonly sort?: string
  readonly cardType?: CardType
}

export const RECOMMENDATIONS_PER_PAGE = 10

/** Without personal recommendations, only an order that the user has chosen is kept, such as the newest first. */
export function recommendationSort(requested: string | undefined, isPersonalized: boolean): string | undefined {
  const sort = requested?.trim()
  return isPersonalized || (sort && sort !== 'recommend') ? sort : 'neutral'
}

/** Finds the list in an answer. It can be the answer itself or a field, whose name depends on the request. */
export function extractItemList(data: unknown): unknown[] | undefined {
  if (Array.isArray(data)) return data
  const object = asJsonObject(data)
  return [object?.items, object?.list, object?.records].find(Array.isArray)
}
