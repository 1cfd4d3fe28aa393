import { useDeferredValue, useState } from 'react'
import { useHolder } from '@/core/holders'
import { SkeletonBox } from '@/ui/decorations/SkeletonBox'
import { PagedList } from '@/ui/PagedList'
import { useSteps } from '@/ui/useSteps'
import { AgentFilterBar } from './AgentFilterBar'
import grid from './grid.module.css'
import { NoMatchEmptyState } from './NoMatchEmptyState'
import { SquareCard, SquareCardBox } from './SquareCard'
import styles from './SquareTab.module.css'
import { resetFilter, square } from './square'
import type { SquareAgentCard } from './squareCard'

/** A grid of agents that the service recommends. */
export function SquareTab() {
  const [isNew] = useState(() => square.state.get().items.length === 0)
  const hasFilter = useSteps(2) === 2
  return (
    <>
      <AgentFilterBar />
      {(hasFilter || !isNew) && (
        <PagedList list={square} loading={<AgentGridSkeleton />} empty={<NoMatchEmptyState onReset={resetFilter} />}>
          {(cards) => <SquareCards cards={cards} isNew={isNew} />}
        </PagedList>
      )}
    </>
  )
}

/** New cards are rendered row by row. The last step renders all those below the screen. */
const [STEPS, CARDS_IN_STEP] = [5, 2]

/**
 * Rendering a whole page of cards at once would block slow phones. So cards further down are empty boxes at first, and
 * are rendered in the following frames. If the list was already loaded when the page opened, all cards are rendered at
 * once.
 */
function SquareCards({ cards, isNew }: { cards: readonly SquareAgentCard[]; isNew: boolean }) {
  const isReloading = useHolder(square.state, ({ loading }) => loading)
  const step = useSteps(isNew ? STEPS : 1)
  const known = useDeferredValue(cards.length)
  const drawn = isNew && step < STEPS ? step * CARDS_IN_STEP : known
  return (
    <div className={grid.cards} data-outdated={isReloading || undefined}>
      {cards.map((card, place) =>
        place < drawn ? (
          <SquareCard key={card.agentId} card={card} onNotInterested={square.hide} />
        ) : (
          <SquareCardBox key={card.agentId} />
        ),
      )}
    </div>
  )
}

const AgentGridSkeleton = () => (
  <div className={grid.cards} role="status" aria-label="加载中">
    {['1', '2', '3', '4'].map((place) => (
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
