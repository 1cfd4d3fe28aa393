/*
 * Fetches a creator's chat earnings and reads them into a summary. Fields are looked up in
 * snake_case first and in camelCase second. Reading is separate from the request, so it also works
 * on plain objects.
 */
import { apiGet, askObject } from '@/core/api'
import { type JsonObject, readBool, readInt, readObjectList, readText } from '@/core/json'

export interface CreatorSettlement {
  /** As the service formats it. */
  readonly date: string
  readonly rewardEnergy: number
}

/** A creator's earnings from chats that other users have paid for. */
export interface CreatorRewardSummary {
  readonly hasTodayActivity: boolean
  readonly hasUnsettledActivity: boolean
  readonly totalRewardEnergy: number
  readonly recentSettlements: readonly CreatorSettlement[]
}

const readSettlement = (item: JsonObject): CreatorSettlement => ({
  date: readText(item.settlement_date ?? item.settlementDate, '-'),
  rewardEnergy: readInt(item.reward_energy ?? item.rewardEnergy),
})

export const parseCreatorRewards = (data: JsonObject): CreatorRewardSummary => ({
  hasTodayActivity: readBool(data.has_today_activity ?? data.hasTodayActivity),
  hasUnsettledActivity: readBool(data.has_unsettled_activity ?? data.hasUnsettledActivity),
  totalRewardEnergy: readInt(data.total_reward_energy ?? data.totalRewardEnergy),
  recentSettlements: readObjectList(data.recent_settlements ?? data.recentSettlements, readSettlement),
})

export async function fetchCreatorRewards(): Promise<CreatorRewardSummary> {
  const call = apiGet('/user/creator-rewards')
  // The first text is for a call that fails, the last for an answer that isn't in the expected
  // form.
  return parseCreatorRewards(await askObject('创作者收益加载失败，请稍后重试', call, '收益数据格式异常'))
}

/**
 * A listed settlement counts even if it brought nothing: a total of 0 with one settlement gives
 * true.
 */
export const hasRewardHistory = ({ totalRewardEnergy, recentSettlements }: CreatorRewardSummary): boolean =>
  totalRewardEnergy > 0 || recentSettlements.length > 0
