/*
 * Keeps a board for each period and remembers which period is chosen, starting with the week. The
 * page watches `period` and gets the matching board from `boardOf`.
 */
import { type AsyncHolder, asyncHolder, holderFamily, stateHolder, type Watchable } from '@/core/holders'
import { fetchRanking } from './api'
import type { RankedAgent, RankingPeriod } from './rankedAgent'

/** Each period is loaded only once, unless it has failed or the user refreshes it. */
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
      // Coming back to a board that failed loads it again; one without an error keeps its rows.
      if (board.state.get().error) void board.refresh()
    },
    refresh: () => boards.of(period.get()).refresh(),
  }
}
