/*
 * The parts of a ranking that aren't places: a skeleton, a notice with a retry button, a banner
 * during a refresh and the footer. They keep no state and draw what they are given, while the list
 * decides which of them appear. The footer turns the controller's state into the props of the
 * shared `ListFooter`.
 */
import type { CSSProperties } from 'react'
import { Icon } from '@/ui/Icon'
import { ListFooter } from '@/ui/ListStates'
import { Spinner } from '@/ui/Spinner'
import styles from './RankingStates.module.css'
import { MOST_PLACES } from './ranking'
import type { RankingListState } from './rankingController'

/**
 * React adds `px` to both numbers.
 */
const Block = ({ height, radius }: { height: number; radius: number }) => (
  <div className={styles.block} style={{ height, borderRadius: radius } as CSSProperties} />
)

/** The podium and the first rows, as grey blocks. */
export const RankingSkeleton = () => (
  <div className={styles.skeleton} role="progressbar" aria-label="正在加载榜单">
    <Block height={230} radius={24} />
    <div className={styles.pair}>
      <Block height={178} radius={20} />
      <Block height={178} radius={20} />
    </div>
    {[1, 2, 3, 4, 5].map((row) => (
      <Block key={row} height={82} radius={20} />
    ))}
  </div>
)

/**
 * Also serves a list that loaded without entries, so the caller words the title and the message.
 */
interface RankingLoadErrorProps {
  title: string
  message: string
  onRetry: () => void
}

export const RankingLoadError = ({ title, message, onRetry }: RankingLoadErrorProps) => (
  <section className={styles.failed} data-testid="ranking-load-error">
    <span className={styles.emblem}>
      <Icon name="leaderboard" size={30} />
    </span>
    <h2 className={styles.title}>{title}</h2>
    <p className={styles.message}>{message}</p>
    <button type="button" className={styles.retry} onClick={onRetry}>
      重新加载
    </button>
  </section>
)

/** Over the places that stay while newer ones are on their way. */
export const RankingRefreshBanner = ({ isShown }: { isShown: boolean }) => (
  <div className={styles.banner} data-shown={isShown || undefined} aria-hidden={!isShown}>
    <div>
      <p>
        {isShown && <Spinner size={14} />}
        正在刷新榜单...
      </p>
    </div>
  </div>
)

interface RankingListFooterProps {
  state: RankingListState
  /**
   * Leads to `loadMoreRanking` without the pause that scrolling has, so a tap after a failure
   * tries again at once.
   */
  onLoadMore: () => void
}

export function RankingListFooter({ state, onLoadMore }: RankingListFooterProps) {
  // A failure is shown here only below existing entries; an empty list has its own notice. At the
  // end, 43 entries read as "no more", while 100 name the limit.
  const { entries, loadingMore, errorText, hasMore } = state
  return (
    <ListFooter
      rows={entries}
      loadingMore={loadingMore}
      hasMore={hasMore}
      end={entries.length < MOST_PLACES ? '没有更多了' : '已展示前 100 名'}
      failed={errorText !== undefined && entries.length > 0}
      failedText="加载更多失败，点击重试"
      onMore={onLoadMore}
    />
  )
}
