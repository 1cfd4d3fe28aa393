/*
 * Shows one ranking from the state of its controller and draws again when that changes. Pulling
 * down, nearing the end and the buttons call the controller, which alone decides whether to load.
 * The board is passed separately, as the controller doesn't expose it.
 */
import { useHolder } from '@/core/holders'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { cleanErrorText } from '@/ui/text/cleanErrorText'
import styles from './RankingList.module.css'
import { RankingPodium } from './RankingPodium'
import { RankingRow } from './RankingRow'
import { RankingListFooter, RankingLoadError, RankingRefreshBanner, RankingSkeleton } from './RankingStates'
import type { RankingBoard } from './ranking'
import type { RankingController } from './rankingController'

interface RankingListProps {
  board: RankingBoard
  list: RankingController
}

export function RankingList({ board, list }: RankingListProps) {
  const state = useHolder(list)
  const { entries, loading, refreshing, errorText } = state
  const refresh = () => void list.refreshRanking()
  // Loaded entries come before every flag, so a failed refresh leaves them in place. Of 12
  // entries, 3 stand on the podium and 9 in rows. The skeleton, the error and the empty notice are
  // for a list without entries.
  return (
    <ScrollArea
      className={styles.list}
      onRefresh={list.refreshRanking}
      onNearEnd={list.loadMoreOnScroll}
      nearEnd={300}
      testId="ranking-list"
    >
      {entries.length > 0 ? (
        <>
          <RankingRefreshBanner isShown={refreshing} />
          <RankingPodium board={board} entries={entries.slice(0, 3)} />
          {entries.slice(3).map((entry) => (
            <RankingRow key={entry.rank} board={board} entry={entry} />
          ))}
          <RankingListFooter state={state} onLoadMore={() => void list.loadMoreRanking()} />
        </>
      ) : loading || refreshing ? (
        <RankingSkeleton />
      ) : errorText ? (
        <RankingLoadError title="加载失败，请稍后重试" message={cleanErrorText(errorText)} onRetry={refresh} />
      ) : (
        <RankingLoadError title="暂无榜单数据" message="下拉可以刷新看看" onRetry={refresh} />
      )}
    </ScrollArea>
  )
}
