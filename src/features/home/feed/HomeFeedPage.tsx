import { startTransition, useCallback, useEffect, useMemo, useState } from 'react'
import { tellFirstView } from '@/core/firstView'
import { useHolder } from '@/core/holders'
import { agentLikes } from '@/shared/agents'
import { showSnack, tellFailure } from '@/ui/feedback'
import { cleanErrorText } from '@/ui/text/cleanErrorText'
import { FeedPager } from './FeedPager'
import { FeedEmptyView, FeedEndErrorView, FeedErrorView, FeedLoadingMoreView, FeedLoadingView } from './FeedViews'
import type { FeedController, FeedState } from './feedController'
import { HomeFeedCard } from './HomeFeedCard'
import styles from './HomeFeedPage.module.css'
import { HomeHeader } from './HomeHeader'
import { useHomeFeed } from './homeFeed'
import { keysOf } from './keysOf'

/** The first tab of the home page: agents, one on each screen. */
export default function HomeFeedPage() {
  const feed = useHomeFeed()
  const state = useHolder(feed.state)
  const reload = useCallback(async () => {
    await feed.reloadFeed()
    const { status, cards, errorText } = feed.state.get()
    // with cards on the screen nothing else would tell
    if (status === 'failure' && cards.length > 0) showSnack(wordError(errorText))
  }, [feed])
  return (
    <div className={styles.page} data-testid="home-feed" onLoadCapture={tellFirstView}>
      <FeedBody feed={feed} state={state} onReload={reload} />
      <HomeHeader isLoading={state.status === 'loading'} onNewBatch={reload} />
    </div>
  )
}

const wordError = (errorText: string | undefined) => cleanErrorText(errorText, '加载失败')

interface FeedBodyProps {
  feed: FeedController
  state: FeedState
  onReload: () => void
}

function FeedBody({ feed, state, onReload }: FeedBodyProps) {
  const { cards, status, errorText, listId } = state
  if (cards.length === 0) {
    if (status === 'failure') return <FeedErrorView message={wordError(errorText)} onRetry={onReload} />
    if (status === 'success') return <FeedEmptyView onRefresh={onReload} />
    return <FeedLoadingView />
  }
  // a new batch is a new strip: the browser would follow a card that both hold to its new place
  return <FeedCards key={listId} feed={feed} state={state} onReload={onReload} />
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

function FeedCards({ feed, state, onReload }: FeedBodyProps) {
  const { cards, status, errorText, currentIndex } = state
  const likes = useHolder(agentLikes.state)
  const actions = useCardActions(feed)
  const keys = useMemo(() => keysOf(cards.map(({ agentId }) => agentId)), [cards])
  const settledIndex = useRestingPlace(currentIndex)
  // at first the card that is looked at comes alone
  const reach = settledIndex === NOT_YET ? 0 : 1
  return (
    <FeedPager index={currentIndex} pageKey={keys[currentIndex]} onPageChanged={feed.onPageChanged}>
      {cards.map((card, index) => (
        <HomeFeedCard
          key={keys[index]}
          card={card}
          isNear={isPrepared(index - settledIndex) || Math.abs(index - currentIndex) <= reach}
          isCurrent={index === currentIndex}
          isReached={index <= currentIndex}
          isLiked={likes.get(card.agentId)?.on ?? false}
          {...actions}
        />
      ))}
      {status === 'loadingMore' && <FeedLoadingMoreView key="end" />}
      {status === 'failure' && <FeedEndErrorView key="end" message={wordError(errorText)} onRetry={onReload} />}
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
          await feed.toggleVote(agentId)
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
