import { asJsonObject, type JsonObject } from '@/core/json'
import type { CardType } from '@/shared/records/kinds'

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
