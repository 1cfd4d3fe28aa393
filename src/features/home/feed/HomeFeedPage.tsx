import { startTransition, useCallback, useEffect, useMemo, useState } from 'react'
import { apiErrorTextOr } from '@/core/api'
import { useHolder } from '@/core/holders'
import { showSnack, tellFailure } from '@/ui/feedback'
import { FeedPager } from './FeedPager'
import { FeedEmptyView, FeedEndErrorView, FeedErrorView, FeedLoadingMoreView, FeedLoadingView } from './FeedViews'
import type { FeedController, FeedState } from './feedController'
import { HomeFeedCard } from './HomeFeedCard'
import styles from './HomeFeedPage.module.css'
import { HomeHeader } from './HomeHeader'
import { useHomeFeed } from './homeFeed'
import { likeCard } from './likeCard'

/** The first tab of the home page: cards of agents, each as large as the screen. */
export default function HomeFeedPage() {
  const feed = useHomeFeed()
  const state = useHolder(feed.state)
  const reload = useCallback(async () => {
    await feed.reloadFeed()
    const { error, items } = feed.state.get()
    // the error view is only shown if there are no cards
    if (error && items.length > 0) showSnack(wordError(error))
  }, [feed])
  return (
    <div className={styles.page} data-testid="home-feed">
      <FeedBody feed={feed} state={state} onReload={reload} />
      <HomeHeader isLoading={state.loading} onNewBatch={reload} />
    </div>
  )
}

const wordError = (error: unknown) => apiErrorTextOr(error, '加载失败')

interface FeedBodyProps {
  feed: FeedController
  state: FeedState
  onReload: () => void
}

function FeedBody({ feed, state, onReload }: FeedBodyProps) {
  const { items, loading, loadingMore, error } = state
  // each batch gets a new list: otherwise the browser would scroll to a card that is in both batches
  if (items[0]) return <FeedCards key={items[0].batch} feed={feed} state={state} />
  if (loading || loadingMore) return <FeedLoadingView />
  return error ? (
    <FeedErrorView message={wordError(error)} onRetry={onReload} />
  ) : (
    <FeedEmptyView onRefresh={onReload} />
  )
}

/** Whether a card is rendered in advance. `distance` is the number of swipes from the current card. */
const isPrepared = (distance: number) => distance >= -1 && distance <= 2
const NOT_YET = Number.NEGATIVE_INFINITY
/** How long the cards keep moving after the index has changed. */
const REST_AFTER = 300

/**
 * Returns the index after the cards have stopped moving. Rendering another card earlier would make the swipe stutter.
 */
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
  // at first, only the current card is rendered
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

/** The functions never change, so that a change of one card doesn't render the others again. */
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
