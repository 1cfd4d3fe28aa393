/*
 * Draws the ranking of the people who are most active with an agent. The caller passes the loading
 * function, and a holder made for the page keeps the chosen period and the loaded board. A board
 * that is there stays visible when a refresh fails, with a line to try again; without one the page
 * shows a skeleton while loading and a full error view after a failure. The content puts the first
 * three on a podium and the others in rows.
 */
import { failureKindOf } from '@/core/api'
import { useHolder, useLoaded } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import type { LeaderboardAgent } from '@/shared/records/references'
import { IconButton, Tappable } from '@/ui/buttons'
import { FormSegmentedChoice } from '@/ui/form/FormChoices'
import { Icon } from '@/ui/Icon'
import { PageFrame } from '@/ui/PageFrame'
import { EmptyStateView, LoadErrorView } from '@/ui/states'
import styles from './ActivityBoardPage.module.css'
import { type ActivityBoard, type BoardPeriod, createActivityBoard } from './activityBoard'
import { BoardHeader, BoardSkeleton, OwnRankCard } from './BoardPieces'
import { BoardPodium, ContributorRow } from './Contributors'

const PERIODS: readonly { value: BoardPeriod; label: string; note: string }[] = [
  { value: 'month', label: '本月', note: '每月 1 日清零重新排名' },
  { value: 'all', label: '总榜', note: '从第一次聊天起累计' },
]

/**
 * Two kinds of failure have words of their own. Any other kind, even undefined, which becomes the
 * key 'undefined', finds no entry and gets the general text.
 */
const wordFailure = (error: unknown): string =>
  ({ timeout: '请求超时，请稍后重试', connection: '网络连接失败，请检查网络后重试' })[String(failureKindOf(error))] ??
  '暂时无法获取活跃贡献数据'

interface ActivityBoardPageProps {
  agent: LeaderboardAgent
  /**
   * Runs again for a refresh, so it has to fetch anew for the period it is given.
   */
  load: (period: BoardPeriod) => Promise<ActivityBoard>
  /** Offers a choice between this month and all time. */
  hasPeriods?: boolean
}

export function ActivityBoardPage({ agent, load, hasPeriods = false }: ActivityBoardPageProps) {
  const holder = usePageHolder(() => createActivityBoard(load))
  const { value: board, error, loading } = useLoaded(holder.board)
  const period = useHolder(holder.period)
  // Drops the promise, for buttons that don't wait. Pulling to refresh is given the holder's own
  // method instead.
  const refresh = () => void holder.refresh()
  return (
    <PageFrame
      className={styles.page}
      title={
        <span className={styles.title}>
          活跃贡献榜
          <small>TOP 100</small>
        </span>
      }
      actions={<IconButton icon="refresh" size={22} label="刷新榜单" busy={loading} onTap={refresh} />}
      onRefresh={holder.refresh}
      testId="model-activity-leaderboard"
    >
      {hasPeriods && (
        <div className={styles.periods}>
          <FormSegmentedChoice
            label="时间范围"
            items={PERIODS.map((item) => ({ ...item, testId: `leaderboard-period-${item.value}` }))}
            value={period}
            onChange={holder.choosePeriod}
          />
          <p className={styles.note}>{PERIODS.find(({ value }) => value === period)?.note}</p>
        </div>
      )}
      {board ? (
        <>
          <BoardHeader board={board} agentId={agent.agentId} />
          {Boolean(error) && (
            <Tappable className={styles.failed} onTap={refresh}>
              <Icon name="error_outline" size={18} />
              刷新失败，点击重试
            </Tappable>
          )}
          <BoardContent board={board} isMonth={hasPeriods && period === 'month'} />
        </>
      ) : loading ? (
        <BoardSkeleton agent={agent} />
      ) : (
        <LoadErrorView icon="leaderboard" title="榜单加载失败" message={wordFailure(error)} onRetry={refresh} />
      )}
    </PageFrame>
  )
}

/**
 * `isMonth` only changes the words for an empty board. The caller sets it only when periods are
 * offered, so a board without that choice never speaks of this month.
 */
function BoardContent({ board, isMonth }: { board: ActivityBoard; isMonth: boolean }) {
  const { entries } = board
  // Without this case an empty podium would be drawn. The user's own card stays, as it doesn't
  // depend on the entries.
  if (entries.length === 0)
    return (
      <>
        <OwnRankCard board={board} />
        <EmptyStateView
          icon="emoji_events"
          title="等待第一位贡献者"
          message={isMonth ? '本月还没有活跃值记录，快去聊天抢第一' : '当前还没有活跃值记录'}
          compact
        />
      </>
    )
  // With five entries the podium takes three and two are left for rows. With three or fewer this
  // is empty, and the heading goes away too.
  const others = entries.slice(3)
  return (
    <>
      <BoardPodium entries={entries.slice(0, 3)} />
      <OwnRankCard board={board} />
      {others.length > 0 && (
        <h2 className={styles.heading}>
          完整榜单<span>累计活跃值</span>
        </h2>
      )}
      {others.map((entry, place) => (
        // deleted accounts have no id, and several can have the same rank
        <ContributorRow key={entry.userId || `${place}`} entry={entry} />
      ))}
    </>
  )
}
