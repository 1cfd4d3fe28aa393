/*
 * Renders one paged ranking: the first three entries as a podium, the others as rows, with texts
 * for loading, empty, failed and finished lists. Pulling down and the button of the empty state
 * both refresh the same holder, whose state also drives the banner.
 */
import { apiErrorTextOr } from '@/core/api'
import { useHolder } from '@/core/holders'
import type { PagedHolder } from '@/core/pagedHolder'
import { PagedList } from '@/ui/PagedList'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import styles from './RankingList.module.css'
import { RankingPodium } from './RankingPodium'
import { RankingRow } from './RankingRow'
import { RankingLoadError, RankingRefreshBanner, RankingSkeleton } from './RankingStates'
import { MOST_PLACES, type RankingBoard, type RankingEntry } from './ranking'

interface RankingListProps {
  board: RankingBoard
  list: PagedHolder<RankingEntry>
}

/**
 * After `slice(3)` the index starts again at 0, so the rank is `place + 4`: the fourth entry has
 * index 0 and rank 4.
 */
export function RankingList({ board, list }: RankingListProps) {
  const isRefreshing = useHolder(list.state, ({ loading }) => loading)
  // Decides just the closing text: with 100 items the list has reached its limit, with fewer the
  // service had no more rows.
  const isComplete = useHolder(list.state, ({ items }) => items.length >= MOST_PLACES)
  const refresh = () => void list.refresh()
  return (
    <ScrollArea className={styles.list} onRefresh={list.refresh} testId="ranking-list">
      <PagedList
        list={list}
        loading={<RankingSkeleton />}
        empty={<RankingLoadError title="暂无榜单数据" message="下拉可以刷新看看" onRetry={refresh} />}
        failed={(error, retry) => (
          <RankingLoadError
            title="加载失败，请稍后重试"
            message={apiErrorTextOr(error, '操作失败，请稍后重试')}
            onRetry={retry}
          />
        )}
        failedText="加载更多失败，点击重试"
        end={isComplete ? '已展示前 100 名' : '没有更多了'}
      >
        {(entries) => (
          <>
            <RankingRefreshBanner isShown={isRefreshing} />
            <RankingPodium board={board} entries={entries.slice(0, 3)} />
            {entries.slice(3).map((entry, place) => (
              <RankingRow key={entry.id} board={board} entry={entry} rank={place + 4} />
            ))}
          </>
        )}
      </PagedList>
    </ScrollArea>
  )
}
