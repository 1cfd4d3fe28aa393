/*
 * Shows the results of a search under two tabs, one for agents and one for players. Selecting a
 * tab goes to the controller, and the new tab comes back as the `currentTab` prop. Each tab reads
 * its own paged list from `search.results`, and a list view is mounted when its tab is first
 * opened and merely hidden afterwards.
 */
import { type CSSProperties, useEffect, useState } from 'react'
import { apiErrorTextOr } from '@/core/api'
import { SkeletonBox } from '@/ui/decorations/SkeletonBox'
import { Icon, type IconName } from '@/ui/Icon'
import { PagedList } from '@/ui/PagedList'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { SearchEmptyView, SearchErrorView } from './SearchNotices'
import styles from './SearchResultsView.module.css'
import { SearchAgentRow, SearchPlayerRow } from './SearchRows'
import rows from './SearchRows.module.css'
import type { SearchController, SearchTab } from './searchController'

/**
 * The order here is the order of the tabs, and it gives the pill its place.
 */
const tabs: readonly { tab: SearchTab; label: string; icon: IconName }[] = [
  { tab: 'chatAgent', label: '智能体', icon: 'smart_toy' },
  { tab: 'player', label: '玩家', icon: 'person' },
]

interface SearchResultsViewProps {
  search: SearchController
  /** a prop, so that the tab doesn't change while the view fades out */
  currentTab: SearchTab
}

export function SearchResultsView({ search, currentTab }: SearchResultsViewProps) {
  // A tab stays rendered once it was opened, to keep its scroll position.
  const [seen, setSeen] = useState<readonly SearchTab[]>([currentTab])
  // Setting state while rendering makes React render this component again at once, before the
  // children. The check ends the loop: from chatAgent, opening player gives both tabs, and going
  // back adds nothing.
  if (!seen.includes(currentTab)) setSeen([...seen, currentTab])
  return (
    <>
      <SearchTabBar current={currentTab} onSelect={(tab) => void search.selectSearchTab(tab)} />
      {seen.map((tab) => (
        <div key={tab} className={styles.results} hidden={tab !== currentTab}>
          <SearchResultList search={search} tab={tab} />
        </div>
      ))}
    </>
  )
}

function SearchResultList({ search, tab }: { search: SearchController; tab: SearchTab }) {
  // This has to be the same object in every render of a tab, since the effect below depends on it
  // and would otherwise renew the list each time.
  const list = search.results[tab]
  // the user may have followed or liked a result before coming back
  useEffect(() => {
    // Runs on mounting. A list that is still empty is skipped, so a first search isn't requested a
    // second time from here.
    if (list.state.get().items.length > 0) void list.renew({ quietly: true })
  }, [list])
  // One list type serves both tabs. `isAgent` on each result, not the tab, chooses the row
  // component.
  return (
    <ScrollArea className={rows.list} testId="search-results">
      <PagedList
        list={list}
        loading={<SearchSkeletonList />}
        empty={<SearchEmptyView tab={tab} />}
        failed={(error, retry) => (
          <SearchErrorView message={apiErrorTextOr(error, '搜索失败，请重试')} onRetry={retry} />
        )}
      >
        {(results) =>
          results.map((result) =>
            result.isAgent ? (
              <SearchAgentRow key={result.id} agent={result} />
            ) : (
              <SearchPlayerRow key={result.id} player={result} />
            ),
          )
        }
      </PagedList>
    </ScrollArea>
  )
}

function SearchTabBar({ current, onSelect }: { current: SearchTab; onSelect: (tab: SearchTab) => void }) {
  // Passed to the stylesheet as `--place`: 0 for agents, 1 for players.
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
 * Six placeholder rows, styled with the stylesheet of the real rows, so a change to
 * SearchRows.module.css can affect both.
 */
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
