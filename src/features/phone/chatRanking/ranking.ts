import { apiGet, raisingCall } from '@/core/api'
import { type AsyncHolder, asyncHolder, holderFamily, stateHolder, type Watchable } from '@/core/holders'
import { asJsonObject, type JsonObject, parseWhole, readObjectList, readRawText, textOf } from '@/core/json'

export type RankingPeriod = 'week' | 'month' | 'all'

export interface RankedAgent {
  readonly agentId: string
  /** 0 when it is not known. */
  readonly rank: number
  readonly name: string
  readonly avatarUrl: string
  readonly authorName: string
  /** As the service writes it. */
  readonly activity: string
}

export const readRankedAgent = (fields: JsonObject): RankedAgent => ({
  agentId: textOf(fields.model_id),
  rank: parseWhole(textOf(fields.rank)) ?? 0,
  name: textOf(fields.model_name),
  avatarUrl: textOf(fields.avatar_url),
  authorName: textOf(fields.author_name),
  activity: readRawText(fields.activity_value, '0'),
})

export async function fetchRanking(period: RankingPeriod): Promise<RankedAgent[]> {
  const call = apiGet('/deziv/activity/leaderboard', { query: { period } })
  return readObjectList(asJsonObject(await raisingCall('排行榜加载失败', call))?.items, readRankedAgent)
}

/** Each period is loaded once, and anew when it has failed or is pulled. */
export function createRanking() {
  const boards = holderFamily((period: RankingPeriod) => asyncHolder(() => fetchRanking(period)))
  const period = stateHolder<RankingPeriod>('week')
  return {
    period: period as Watchable<RankingPeriod>,
    boardOf: (which: RankingPeriod): AsyncHolder<RankedAgent[]> => boards.of(which),
    choose(next: RankingPeriod) {
      if (next === period.get()) return
      period.set(next)
      const board = boards.of(next)
      if (board.state.get().error) void board.refresh()
    },
    refresh: () => boards.of(period.get()).refresh(),
  }
}
