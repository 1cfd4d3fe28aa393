import { startTransition, useCallback, useEffect, useMemo, useState } from 'react'
import { useHolder } from '@/core/holders'
import { showSnack, tellFailure } from '@/ui/feedback'
import { cleanErrorText } from '@/ui/text/cleanErrorText'
import { FeedPager } from './FeedPager'
import { FeedEmptyView, FeedEndErrorView, FeedErrorView, FeedLoadingMoreView, FeedLoadingView } from './FeedViews'
import type { FeedController, FeedState } from './feedController'
import { HomeFeedCard } from './HomeFeedCard'
import styles from './HomeFeedPage.module.css'
import { HomeHeader } from './HomeHeader'
import { useHomeFeed } from './homeFeed'
import { likeCard } from './likeCard'

/** The first tab of the home page: agents, one on each screen. */
export default function HomeFeedPage() {
  const feed = useHomeFeed()
  const state = useHolder(feed.state)
  const reload = useCallback(async () => {
    await feed.reloadFeed()
    const { error, items } = feed.state.get()
    // with cards on the screen nothing else would tell
    if (error && items.length > 0) showSnack(wordError(error))
  }, [feed])
  return (
    <div className={styles.page} data-testid="home-feed">
      <FeedBody feed={feed} state={state} onReload={reload} />
      <HomeHeader isLoading={state.loading} onNewBatch={reload} />
    </div>
  )
}

const wordError = (error: unknown) => cleanErrorText(error, '加载失败')

interface FeedBodyProps {
  feed: FeedController
  state: FeedState
  onReload: () => void
}

function FeedBody({ feed, state, onReload }: FeedBodyProps) {
  const { items, loading, loadingMore, error } = state
  // a new batch is a new strip: the browser would follow a card that both hold to its new place
  if (items[0]) return <FeedCards key={items[0].batch} feed={feed} state={state} />
  if (loading || loadingMore) return <FeedLoadingView />
  return error ? (
    <FeedErrorView message={wordError(error)} onRetry={onReload} />
  ) : (
    <FeedEmptyView onRefresh={onReload} />
  )
}

/** The cards whose pictures load while another is looked at, by how many swipes they are away from it. */
const isPrepared = (distance: number) => distance >= -1 && distance <= 2
const NOT_YET = Number.NEGATIVE_INFINITY
/** A swipe is past its middle when the place changes, and comes to rest within this time. */
const REST_AFTER = 300

/** Follows the place once it has come to rest: to make a card on the way there would hold it up. */
function useRestingPlace(index: number): number {
  const [place, setPlace] = useState(NOT_YET)
  useEffect(() => {
    const timer = setTimeout(() => startTransition(() => setPlace(index)), REST_AFTER)
    return () => clearTimeout(timer)
  }, [index])
  return place
}

function FeedCards({ feed, state }: Omit<FeedBodyProps, 'onReload'>) {
  const { items, loading, loadingMore, moreError, currentIndex } = state
  const actions = useCardActions(feed)
  const settledIndex = useRestingPlace(currentIndex)
  // at first the card that is looked at comes alone
  const reach = settledIndex === NOT_YET ? 0 : 1
  return (
    <FeedPager index={currentIndex} pageKey={items[currentIndex]?.agentId} onPageChanged={feed.onPageChanged}>
      {items.map((card, index) => (
        <HomeFeedCard
          key={card.agentId}
          card={card}
          isNear={isPrepared(index - settledIndex) || Math.abs(index - currentIndex) <= reach}
          isCurrent={index === currentIndex}
          isReached={index <= currentIndex}
          {...actions}
        />
      ))}
      {(loading || loadingMore) && <FeedLoadingMoreView key="end" />}
      {moreError !== undefined && (
        <FeedEndErrorView key="end" message={wordError(moreError)} onRetry={feed.reloadFeed} />
      )}
    </FeedPager>
  )
}

const FAILED = '操作失败，请稍后重试'

/** The same functions for every card, so that a change of one leaves the others alone. */
function useCardActions(feed: FeedController) {
  return useMemo(
    () => ({
      async onLike(agentId: string) {
        try {
          await likeCard(agentId)
        } catch (error) {
          tellFailure(error, FAILED)
        }
      },
      async onUnwanted(agentId: string) {
        if (!(await feed.markNotInteresting(agentId))) showSnack(FAILED)
      },
    }),
    [feed],
  )
}
