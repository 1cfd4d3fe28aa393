/*
 * Loads the ranking of one period and reads the `items` of the answer into `RankedAgent` records,
 * keeping the service's own ranks.
 */
import { apiGet, raisingCall } from '@/core/api'
import { asJsonObject, readObjectList } from '@/core/json'
import { type RankedAgent, type RankingPeriod, readRankedAgent } from './rankedAgent'

export async function fetchRanking(period: RankingPeriod): Promise<RankedAgent[]> {
  const call = apiGet('/deziv/activity/leaderboard', { query: { period } })
  return readObjectList(asJsonObject(await raisingCall('排行榜加载失败', call))?.items, readRankedAgent)
}
