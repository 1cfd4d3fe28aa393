import { type JsonObject, readInt, textOf } from '@/core/json'

/** Agents are ranked by how much people chat with them, users by how much they have recharged. */
export type RankingBoard = 'chatAgent' | 'recharge'

/** The names are those of the service. */
export type RankingPeriod = 'daily' | 'monthly'

export interface RankingListKey {
  readonly board: RankingBoard
  readonly period: RankingPeriod
}

export const rankingKeyText = ({ board, period }: RankingListKey): string => `rank_${board}_${period}`

export interface RankingEntry {
  readonly id: string
  readonly avatarUrl: string
  readonly name: string
  /** Agents only. */
  readonly authorName: string | undefined
  readonly value: number
}

export const readAgentEntry = (object: JsonObject): RankingEntry => ({
  id: textOf(object.model_id),
  avatarUrl: textOf(object.avatar_url),
  name: textOf(object.model_name),
  authorName: textOf(object.author_name) || undefined,
  value: readInt(object.activity_number),
})

export const readRechargeEntry = (object: JsonObject): RankingEntry => ({
  id: textOf(object.user_id),
  avatarUrl: textOf(object.avatar_url),
  name: textOf(object.user_name),
  authorName: undefined,
  value: readInt(object.day_recharge),
})

export const MOST_PLACES = 100

const atMostOneDecimal = (number: number) => (Number.isInteger(number) ? String(number) : number.toFixed(1))

/** For example 9999, 1.2w or 3亿. Only exact multiples have no decimal: 10001 is 1.0w. */
export function formatRankValue(value: number): string {
  if (value >= 100_000_000) return `${atMostOneDecimal(value / 100_000_000)}亿`
  return value < 10_000 ? String(value) : `${atMostOneDecimal(value / 10_000)}w`
}
