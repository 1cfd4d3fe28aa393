import { useHolder } from '@/core/holders'
import { SkeletonBox } from '@/ui/decorations/SkeletonBox'
import { PagedList } from '@/ui/PagedList'
import { AgentFilterBar } from './AgentFilterBar'
import grid from './grid.module.css'
import { NoMatchEmptyState } from './NoMatchEmptyState'
import { SquareCard } from './SquareCard'
import styles from './SquareTab.module.css'
import { resetFilter, square } from './square'

/** Agents that the service recommends, two in a row. */
export function SquareTab() {
  const isReloading = useHolder(square.state, ({ loading }) => loading)
  return (
    <>
      <AgentFilterBar />
      <PagedList list={square} loading={<AgentGridSkeleton />} empty={<NoMatchEmptyState onReset={resetFilter} />}>
        {(cards) => (
          <div className={grid.cards} data-outdated={isReloading || undefined}>
            {cards.map((card) => (
              <SquareCard key={card.agentId} card={card} onNotInterested={square.hide} />
            ))}
          </div>
        )}
      </PagedList>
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
