/*
 * Shows the grid of recommended agents under its filter bar. SquareTab triggers the loading
 * through openSquare, and SquareList draws whatever the shared square state holds: skeleton,
 * error, empty state or cards. Retry, reset, hiding and loading more all go back to the functions
 * of ./square, so this code keeps no list state of its own.
 */
import { useEffect } from 'react'
import { useHolder } from '@/core/holders'
import { feedRefreshCounter } from '@/shared/agents'
import { keysOf } from '@/shared/pagedList'
import { SkeletonBox } from '@/ui/decorations/SkeletonBox'
import { ListFooter, ListLoadError } from '@/ui/ListStates'
import { RefreshFailedBanner } from '@/ui/PagedList'
import { AgentFilterBar } from './AgentFilterBar'
import grid from './grid.module.css'
import { NoMatchEmptyState } from './NoMatchEmptyState'
import { SquareCard } from './SquareCard'
import styles from './SquareTab.module.css'
import { loadMoreOfSquare, openSquare, reloadSquare, resetFilter, square } from './square'

/** Agents that the service recommends, two in a row. */
export function SquareTab() {
  // The counter's value isn't used in the effect; it is a dependency so that openSquare runs again
  // when the counter changes. On a plain remount openSquare finds the same counter and loads
  // nothing.
  const reader = useHolder(feedRefreshCounter)
  // biome-ignore lint/correctness/useExhaustiveDependencies: somebody else may be signed in now
  useEffect(openSquare, [reader])
  return (
    <>
      <AgentFilterBar />
      <SquareList />
    </>
  )
}

function SquareList() {
  const { items, status, loadingMore, hasMore, errorText } = useHolder(square.state)
  // The keys are looked up by place below, so they must be made from the same items, in the same
  // order, as the cards.
  const keys = keysOf(items.map(({ modelId }) => modelId))
  const reload = () => void reloadSquare()
  // Without cards the status decides what fills the page. With cards they stay visible, dimmed or
  // not by the styles through data-outdated, and an error is only added to them.
  if (items.length === 0) {
    if (status === 'loading') return <AgentGridSkeleton />
    if (status === 'error') return <ListLoadError errorText={errorText} onRetry={reload} />
    return <NoMatchEmptyState onReset={resetFilter} />
  }
  // Two failures are told apart here. A failed refresh sets status to 'error' and shows the banner
  // above the cards; a failed further page leaves status at 'success' with an errorText, which
  // marks the footer as failed.
  return (
    <>
      {status === 'error' && (
        <div className={styles.notice}>
          <RefreshFailedBanner onRetry={reload} />
        </div>
      )}
      <div className={grid.cards} data-outdated={status === 'loading' || undefined}>
        {items.map((card, place) => (
          <SquareCard key={keys[place]} card={card} onNotInterested={square.hide} />
        ))}
      </div>
      <ListFooter
        rows={items}
        loadingMore={loadingMore}
        hasMore={hasMore}
        failed={status === 'success' && errorText !== undefined}
        onMore={() => void loadMoreOfSquare()}
      />
    </>
  )
}

const AgentGridSkeleton = () => (
  <div className={grid.cards} role="status" aria-label="加载中">
    {['1', '2', '3', '4', '5', '6'].map((place) => (
      <div key={place} className={styles.skeleton}>
        <SkeletonBox height="100%" cornerRadius={16} />
        <span className={styles.bars}>
          <i style={{ width: 72, height: 16 }} />
          <i style={{ width: 96, height: 10 }} />
          <i style={{ width: '100%', height: 10 }} />
        </span>
      </div>
    ))}
  </div>
)
