/*
 * Shows the agents that the user has liked, as a grid of cards under a line with their number. The
 * paged holder feeds both: `useHolder` derives the number from its state, and `PagedList` draws
 * the cards or one of the other views. Mounting the page also renews what the holder already has.
 */
import { type CSSProperties, useEffect } from 'react'
import { apiErrorTextOr } from '@/core/api'
import { useHolder } from '@/core/holders'
import { pagedHolder } from '@/core/pagedHolder'
import { router, usePageHolder } from '@/core/router'
import { AgentTile } from '@/shared/agents/AgentTile'
import { SecondaryButton } from '@/ui/buttons'
import { SkeletonBox } from '@/ui/decorations/SkeletonBox'
import { PagedList } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { EmptyStateView, LoadErrorView } from '@/ui/states'
import { countLoaded } from '@/ui/text/countLoaded'
import { fetchLikedAgents, type LikedAgent } from './api'
import styles from './LikedAgentsPage.module.css'

export default function LikedAgentsPage() {
  const list = usePageHolder(() => pagedHolder<LikedAgent>({ load: fetchLikedAgents, keyOf: ({ agentId }) => agentId }))
  // An empty list doesn't mean zero likes while it is loading or after an error, so "…" stands in
  // for the number then. Once there are items, they are counted even during a reload.
  const count = useHolder(list.state, ({ items, loading, error, hasMore }) =>
    items.length === 0 && (loading || error) ? '…' : countLoaded(items.length, hasMore),
  )
  // the user may have liked or unliked an agent on its own page meanwhile
  useEffect(() => {
    // A running load brings current data anyway, so no second one is started. The state is read
    // with `get` and isn't a dependency, so later changes of the list don't run this effect again.
    if (!list.state.get().loading) void list.renew({ whole: true, quietly: true })
  }, [list])
  return (
    <PageFrame title={<span className={styles.title}>我的喜欢</span>} onRefresh={list.refresh}>
      <p className={styles.count}>已收藏 {count} 个智能体</p>
      <PagedList
        list={list}
        loading={<LikedAgentsSkeleton />}
        empty={
          <EmptyStateView icon="favorite_border" title="还没有喜欢的智能体" message="去发现更多有趣的智能体吧">
            <SecondaryButton label="去探索" height={40} expand={false} onTap={() => void router.push('/searchPage')} />
          </EmptyStateView>
        }
        failed={(error, retry) => <LoadErrorView message={apiErrorTextOr(error, '请检查网络后重试')} onRetry={retry} />}
        end="已经到底了"
      >
        {(agents) => (
          <div className={styles.grid}>
            {agents.map((agent, index) => (
              <LikedAgentCard key={agent.agentId} agent={agent} index={index} />
            ))}
          </div>
        )}
      </PagedList>
    </PageFrame>
  )
}

/**
 * The delay starts over after every ten cards: index 9 waits 540 ms, index 10 waits 0 ms. Without
 * the remainder, cards further down would wait longer and longer.
 */
const LikedAgentCard = ({ agent, index }: { agent: LikedAgent; index: number }) => (
  <button
    type="button"
    className={styles.card}
    style={{ animationDelay: `${(index % 10) * 60}ms` }}
    onClick={() => void router.push('/modelInfo', agent.agentId)}
  >
    <AgentTile {...agent} large />
  </button>
)

/**
 * Each place gets a `--delay` 100 ms longer than the one before, from 0 to 500 ms. The cast is
 * needed because `CSSProperties` has no custom properties.
 */
const LikedAgentsSkeleton = () => (
  <div className={styles.grid} role="progressbar" aria-label="加载中">
    {Array.from({ length: 6 }, (_, place) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: placeholders never move
      <div key={place} className={styles.place} style={{ '--delay': `${place * 100}ms` } as CSSProperties}>
        <SkeletonBox height="100%" cornerRadius={20} />
        <i />
        <i />
        <i />
        <i />
      </div>
    ))}
  </div>
)
