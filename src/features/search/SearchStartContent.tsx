/*
 * Fills the search page before a search is made, with the search history above and the ranked hot
 * agents below. A tap on an old term goes out through searchWithTerm, while the hot agents come
 * from a holder that the caller owns and that this view can refresh.
 */
import { type AsyncHolder, useLoaded } from '@/core/holders'
import { Icon } from '@/ui/Icon'
import { cleanErrorText } from '@/ui/text/cleanErrorText'
import { HotAgentRow, HotAgentSkeletonRow } from './HotAgentRow'
import type { HotAgent } from './records'
import { SearchHistorySection } from './SearchHistorySection'
import { SearchErrorView } from './SearchNotices'
import styles from './SearchStartContent.module.css'

interface SearchStartContentProps {
  hotAgents: AsyncHolder<HotAgent[]>
  searchWithTerm: (term: string) => void
}

/** Before a search: old terms and the agents that everybody looks for. */
export const SearchStartContent = ({ hotAgents, searchWithTerm }: SearchStartContentProps) => (
  <div className={styles.scroll}>
    <SearchHistorySection searchWithTerm={searchWithTerm} />
    <section className={styles.hot}>
      <h2 className={styles.heading}>
        <span className={styles.flame}>
          <Icon name="local_fire_department" size={14} />
        </span>
        热门智能体
        <span className={styles.top}>TOP 10</span>
      </h2>
      <HotAgents hotAgents={hotAgents} />
    </section>
  </div>
)

/**
 * A loaded value wins over everything, so a later failure does not take the list away. An empty
 * array counts as loaded too and draws no rows. The error waits until loading is over, so a retry
 * shows the skeleton rows again.
 */
function HotAgents({ hotAgents }: Pick<SearchStartContentProps, 'hotAgents'>) {
  const { value, error, loading } = useLoaded(hotAgents)
  if (value)
    return value.map((agent, place) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: an agent may stand in the list twice
      <HotAgentRow key={`${agent.modelId} ${place}`} agent={agent} rank={place + 1} />
    ))
  if (error && !loading)
    return <SearchErrorView message={cleanErrorText(error)} onRetry={() => void hotAgents.refresh()} />
  return [1, 2, 3, 4, 5].map((row) => <HotAgentSkeletonRow key={row} />)
}
