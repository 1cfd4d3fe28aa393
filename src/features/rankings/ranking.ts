import { ApiException, apiGet, loggingCall } from '@/core/api'
import { asJsonObject, type JsonObject, readInt, textOf } from '@/core/json'

/** Agents by how much people talk with them, and people by what they recharged. */
export type RankingBoard = 'chatAgent' | 'recharge'

/** The names are what the service calls them. */
export type RankingPeriod = 'daily' | 'monthly'

export interface RankingListKey {
  readonly board: RankingBoard
  readonly period: RankingPeriod
}

export const rankingKeyText = ({ board, period }: RankingListKey): string => `rank_${board}_${period}`

export interface RankingEntry {
  readonly id: string
  /** From 1, over the whole list. */
  readonly rank: number
  readonly avatarUrl: string
  readonly name: string
  /** Agents only. */
  readonly authorName: string | undefined
  readonly value: number
}

type Unranked = Omit<RankingEntry, 'rank'>

const readAgentEntry = (object: JsonObject): Unranked => ({
  id: textOf(object.model_id),
  avatarUrl: textOf(object.avatar_url),
  name: textOf(object.model_name),
  authorName: textOf(object.author_name) || undefined,
  value: readInt(object.activity_number),
})

const readRechargeEntry = (object: JsonObject): Unranked => ({
  id: textOf(object.user_id),
  avatarUrl: textOf(object.avatar_url),
  name: textOf(object.user_name),
  authorName: undefined,
  value: readInt(object.day_recharge),
})

const PER_PAGE = 10
export const MOST_PLACES = 100

const requestRanking = ({ board, period }: RankingListKey, offset: number) => {
  const query = { page: offset, page_size: PER_PAGE }
  if (board === 'recharge') return apiGet('/model/rechargeMoney', { query: { ...query, period } })
  // the second path is spelt so
  return apiGet(period === 'daily' ? '/model/getModelActivity' : '/model/getMouthModelActivity', { query })
}

/** Pages count from 1; the request names the place of the first row. */
export async function fetchRankingPage(key: RankingListKey, page: number) {
  const rows = await loggingCall(requestRanking(key, (page - 1) * PER_PAGE))
  if (!Array.isArray(rows)) throw new ApiException('榜单加载失败')
  const read = key.board === 'recharge' ? readRechargeEntry : readAgentEntry
  const entries = rows.map((row) => read(asJsonObject(row) ?? {}))
  return { entries, hasMore: entries.length >= PER_PAGE && page * PER_PAGE < MOST_PLACES }
}

const atMostOneDecimal = (number: number) => (Number.isInteger(number) ? String(number) : number.toFixed(1))

/** 9999, 1.2w, 3亿: the decimal is there when anything is left over, also where rounding makes it a zero. */
export function formatRankValue(value: number): string {
  if (value >= 100_000_000) return `${atMostOneDecimal(value / 100_000_000)}亿`
  return value < 10_000 ? String(value) : `${atMostOneDecimal(value / 10_000)}w`
}
