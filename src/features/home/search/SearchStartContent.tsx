/*
 * Leads from the kept list of popular agents to ranked rows, next to the terms searched for
 * earlier. `HotAgents` decides between rows, an error and skeletons, and `HotAgentRows` then
 * reveals a loaded list step by step. The search itself is started by the parent, through
 * `searchWithTerm`.
 */
import { startTransition, useEffect, useState } from 'react'
import { apiErrorTextOr } from '@/core/api'
import { useLoaded } from '@/core/holders'
import { Icon } from '@/ui/Icon'
import { RefreshFailedBanner } from '@/ui/PagedList'
import { HotAgentRow, HotAgentSkeletonRow } from './HotAgentRow'
import { hotAgents } from './hotAgents'
import type { HotAgent } from './records'
import { SearchHistorySection } from './SearchHistorySection'
import { SearchErrorView } from './SearchNotices'
import styles from './SearchStartContent.module.css'

interface SearchStartContentProps {
  searchWithTerm: (term: string) => void
}

/** Shown before a search: the search history and the most popular agents. */
export const SearchStartContent = ({ searchWithTerm }: SearchStartContentProps) => (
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
      <HotAgents />
    </section>
  </div>
)

function HotAgents() {
  const { value, error } = useLoaded(hotAgents)
  const retry = () => void hotAgents.refresh()
  // The value is tested before the error, so a failed refresh keeps the old rows and only adds a
  // banner. The full error view is for the case that there is no list at all. An empty list is
  // truthy too, so it ends here and not in the skeletons.
  if (value)
    return (
      <>
        {Boolean(error) && <RefreshFailedBanner onRetry={retry} />}
        <HotAgentRows agents={value} />
      </>
    )
  if (error) return <SearchErrorView message={apiErrorTextOr(error, '加载失败，请重试')} onRetry={retry} />
  return <SkeletonRows />
}

const SkeletonRows = () => [1, 2, 3, 4, 5].map((row) => <HotAgentSkeletonRow key={row} />)

const ROWS_AT_ONCE = 5

/** Renders a few rows in each frame, so that they don't disturb the animation with which the page opens. */
function HotAgentRows({ agents }: { agents: readonly HotAgent[] }) {
  const [count, setCount] = useState(0)
  // With 10 agents, `count` goes 0, 5, 10 and then stops; with 7 it also ends at 10, which `slice`
  // tolerates. Each step waits until the one before it is on the page. `count` isn't reset for a
  // refreshed list, so new rows replace the old ones without skeletons.
  useEffect(() => {
    if (count < agents.length) startTransition(() => setCount(count + ROWS_AT_ONCE))
  }, [count, agents])
  // The length is checked because `count` stays 0 for an empty list, whose skeletons would
  // otherwise never go away.
  if (count === 0 && agents.length > 0) return <SkeletonRows />
  return agents.slice(0, count).map((agent, place) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: an agent may be in the list twice
    <HotAgentRow key={`${agent.agentId} ${place}`} agent={agent} rank={place + 1} />
  ))
}
