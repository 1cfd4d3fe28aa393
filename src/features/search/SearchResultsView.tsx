/*
 * Shows the results side of the search: a bar with two tabs and, below it, what the current tab
 * has to show. All that is drawn comes from the state handed in, while taps go to the controller,
 * whose changes return as a new state. Each tab has its own loading, error and result values.
 */
import type { CSSProperties } from 'react'
import { SkeletonBox } from '@/ui/decorations/SkeletonBox'
import { Icon, type IconName } from '@/ui/Icon'
import { SearchEmptyView, SearchErrorView } from './SearchNotices'
import { SearchResultsList } from './SearchResultsList'
import styles from './SearchResultsView.module.css'
import rows from './SearchRows.module.css'
import type { SearchController, SearchState, SearchTab } from './searchController'

/**
 * The order here is also the order on screen, and the index gives the pill its place: 0 for
 * agents, 1 for players.
 */
const tabs: readonly { tab: SearchTab; label: string; icon: IconName }[] = [
  { tab: 'chatAgent', label: '智能体', icon: 'smart_toy' },
  { tab: 'player', label: '玩家', icon: 'person' },
]

interface SearchResultsViewProps {
  /**
   * Used for actions only. Reading its state here would go wrong during the fade, since
   * resetSearch empties both tabs at once and the empty view would flash up.
   */
  search: SearchController
  /** handed in, so that the view stays as it was while it fades out */
  state: SearchState
}

export const SearchResultsView = ({ search, state }: SearchResultsViewProps) => (
  <>
    <SearchTabBar current={state.currentTab} onSelect={(tab) => void search.selectSearchTab(tab)} />
    <TabResults key={state.currentTab} search={search} state={state} />
  </>
)

function SearchTabBar({ current, onSelect }: { current: SearchTab; onSelect: (tab: SearchTab) => void }) {
  const place = tabs.findIndex(({ tab }) => tab === current)
  return (
    <div className={styles.tabs} role="tablist" style={{ '--place': place } as CSSProperties}>
      <span className={styles.pill} />
      {tabs.map(({ tab, label, icon }) => (
        <button
          key={tab}
          type="button"
          role="tab"
          className={styles.tab}
          aria-selected={tab === current}
          onClick={() => onSelect(tab)}
        >
          <Icon name={icon} size={14} />
          {label}
        </button>
      ))}
    </div>
  )
}

/**
 * Loading is checked first because a tab that is still waiting has no items either and would look
 * like a search without hits. The controller switches loading on before its first await, so the
 * empty view stands for an answer that really had no rows. Failures of further pages are not
 * handled here but in the list's footer.
 */
function TabResults({ search, state }: SearchResultsViewProps) {
  const { currentTab, resultsByTab } = state
  const results = resultsByTab[currentTab]
  if (results.loading) return <SearchSkeletonList />
  if (results.errorText)
    return <SearchErrorView message={results.errorText} onRetry={() => void search.retryTabSearch()} />
  if (results.items.length === 0) return <SearchEmptyView tab={currentTab} />
  return <SearchResultsList results={results} search={search} />
}

const SearchSkeletonList = () => (
  <div className={styles.skeletons} role="progressbar" aria-label="正在搜索">
    {[1, 2, 3, 4, 5, 6].map((row) => (
      <div key={row} className={rows.skeleton}>
        <SkeletonBox width={50} height={50} cornerRadius={16} />
        <div>
          <SkeletonBox width={120} height={14} />
          <SkeletonBox height={12} />
          <SkeletonBox width={180} height={12} />
          <div className={rows.blocks}>
            <SkeletonBox width={40} height={18} />
            <SkeletonBox width={40} height={18} />
          </div>
        </div>
      </div>
    ))}
  </div>
)
