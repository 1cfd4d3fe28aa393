/*
 * Shows the ranking of agents for a chosen period. The page keeps one `createRanking` for its
 * lifetime, and the chosen period decides which tab is marked, which note is shown and which board
 * is handed to `Board`. `Board` is keyed by the period, so switching mounts a new one. Pulling to
 * refresh reloads the chosen period alone.
 */
import { apiErrorTextOr } from '@/core/api'
import { type AsyncHolder, useHolder, useLoaded } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import { PageFrame } from '@/ui/PageFrame'
import { EmptyStateView, LoadErrorView, LoadingView } from '@/ui/states'
import { TabStrip } from '@/ui/TabStrip'
import styles from './MicroChatRankingPage.module.css'
import { MicroChatRankRow } from './MicroChatRankRow'
import type { RankedAgent, RankingPeriod } from './rankedAgent'
import { createRanking } from './ranking'

/**
 * The order here is the order of the tabs, and `value` is also what the service gets as the
 * `period` of the query.
 */
const PERIODS: readonly { value: RankingPeriod; label: string; note: string; testId: string }[] = [
  { value: 'week', label: '周榜', note: '近 7 天大家和 ta 聊了多少句', testId: 'sim-rank-week' },
  { value: 'month', label: '月榜', note: '本月大家和 ta 聊了多少句', testId: 'sim-rank-month' },
  { value: 'all', label: '总榜', note: '一直以来大家和 ta 聊了多少句', testId: 'sim-rank-all' },
]

export default function MicroChatRankingPage() {
  const ranking = usePageHolder(createRanking)
  const period = useHolder(ranking.period)
  return (
    <PageFrame title="微聊排行榜" onRefresh={ranking.refresh} testId="micro-chat-ranking">
      <div className={styles.head}>
        <TabStrip tabs={PERIODS} value={period} onChange={ranking.choose} look="pill" label="时间范围" />
        <p className={styles.note}>{PERIODS.find(({ value }) => value === period)?.note}</p>
      </div>
      <Board key={period} board={ranking.boardOf(period)} />
    </PageFrame>
  )
}

/** If a reload fails, the error replaces the list, so that an old ranking isn't mistaken for the current one. */
function Board({ board }: { board: AsyncHolder<RankedAgent[]> }) {
  const { value: agents = [], loading, error } = useLoaded(board)
  // Checked before the list, because an error may come together with rows from an earlier load.
  if (error)
    return <LoadErrorView message={apiErrorTextOr(error, '排行榜加载失败')} onRetry={() => void board.refresh()} />
  // An empty list has two meanings: nothing has arrived yet, or the service has no data. Rows that
  // are already there stay visible while loading.
  if (agents.length === 0)
    return loading ? <LoadingView /> : <EmptyStateView icon="leaderboard" title="还没有数据，去和 ta 们聊聊吧" />
  return (
    <ol className={styles.rows}>
      {agents.map((agent, place) => (
        <li key={agent.agentId || place}>
          <MicroChatRankRow agent={agent} />
        </li>
      ))}
    </ol>
  )
}
