/*
 * Lets the user search and browse recommended agents and open the profile of one. The parts of the
 * page share one `Discover` object: typing, submitting and choosing a category only call its
 * methods, and the headings, tabs and list follow its holders. Its `choice` holds the category and
 * keyword, and its `list` holds the agents with their loading state. The text in the field is
 * separate local state, so each keystroke shows regardless of when the keyword changes.
 */
import { useState } from 'react'
import { apiErrorTextOr } from '@/core/api'
import { useHolder } from '@/core/holders'
import { router, usePageHolder } from '@/core/router'
import { openMicroChatRanking } from '@/features/phone/chatRanking'
import { Tappable } from '@/ui/buttons'
import { closeKeyboardOnDrag } from '@/ui/form/closeKeyboardOnDrag'
import { Icon } from '@/ui/Icon'
import { PagedList } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { EmptyStateView, LoadErrorView, LoadingView } from '@/ui/states'
import { SearchField } from '../pieces/SearchField'
import { DiscoverAgentCard } from './DiscoverAgentCard'
import { createDiscover, type Discover } from './discover'
import { ALL_CATEGORIES } from './discoverAgent'
import styles from './FindFriendsPage.module.css'

/** Recommends agents that the user can add as friends. */
export default function FindFriendsPage() {
  // One object is created for the page and passed down, so that `Categories` and `Heading` watch
  // the same choice and list as the page.
  const discover = usePageHolder(createDiscover)
  // Taken from the choice and not from the field, so that the empty view names the keyword that
  // `discover` holds, even if the user has typed on.
  const { keyword } = useHolder(discover.choice)
  const [text, setText] = useState('')
  // Both calls are needed: the field displays `text`, so without `setText` the typed characters
  // wouldn't appear, and without `discover.search` the list wouldn't follow.
  const search = (typed: string) => {
    setText(typed)
    discover.search(typed)
  }
  return (
    <PageFrame title="发现好友" fixed testId="find-friends">
      <ScrollArea className={styles.area} onRefresh={discover.refresh} area={closeKeyboardOnDrag}>
        <SearchField
          value={text}
          hint="搜索智能体名称、标签、能力"
          onChange={search}
          onSubmit={() => discover.searchNow(text)}
          testId="sim-agent-discover-search-field"
        />
        <Tappable className={styles.ranking} onTap={openMicroChatRanking} testId="sim-discover-leaderboard">
          <Icon name="emoji_events" size={20} />
          <span>微聊排行榜 · 看看大家最爱和谁聊</span>
          <Icon name="arrow_forward" size={16} />
        </Tappable>
        <Categories discover={discover} />
        <Heading discover={discover} />
        <PagedList
          list={discover.list}
          loading={<LoadingView label="正在加载智能体" message="正在为你同步推荐列表" />}
          end="已经到底啦"
          failed={(error, retry) => (
            <LoadErrorView message={apiErrorTextOr(error, '加载失败，请稍后重试')} onRetry={retry} />
          )}
          empty={
            keyword ? (
              <EmptyStateView
                icon="search_off"
                title={`没有找到“${keyword}”`}
                message="试试其他名称、标签或能力关键词"
              />
            ) : (
              <EmptyStateView icon="smart_toy" title="暂无智能体" message="换个分类看看，也许会发现新的聊天伙伴" />
            )
          }
        >
          {(agents) => (
            <ul className={styles.list}>
              {agents.map((agent) => (
                <li key={agent.agentId}>
                  <DiscoverAgentCard agent={agent} onTap={() => void router.push('/dezIVFriendInfo', agent.agentId)} />
                </li>
              ))}
            </ul>
          )}
        </PagedList>
      </ScrollArea>
    </PageFrame>
  )
}

function Categories({ discover }: { discover: Discover }) {
  const { category } = useHolder(discover.choice)
  // Each name serves as key, label and chosen value at once, so the names must be unique. The tab
  // whose name equals the chosen category is marked as selected.
  const categories = useHolder(discover.categories)
  return (
    <div className={styles.categories} role="tablist" aria-label="分类">
      {categories.map((name) => (
        <button
          key={name}
          type="button"
          role="tab"
          className={styles.category}
          aria-selected={name === category}
          onClick={() => discover.chooseCategory(name)}
          data-testid={`sim-agent-category-${name}`}
        >
          {name}
        </button>
      ))}
    </div>
  )
}

/**
 * A keyword takes precedence over the category in the title, so a search within a category is
 * still headed "搜索结果".
 */
function Heading({ discover }: { discover: Discover }) {
  const { category, keyword } = useHolder(discover.choice)
  // If the state has no total, 0 makes the heading fall back to the number of loaded items: six
  // items without a total show 6, while a total of 40 shows 40.
  const { items, total = 0, loading, error } = useHolder(discover.list.state)
  // An empty list says nothing about the count while it is loading or after it has failed, so the
  // number is hidden then. Once there are items, it stays visible during further loading and after
  // errors. A list that is empty with neither loading nor error shows 0.
  const isKnown = items.length > 0 || !(loading || error)
  return (
    <header className={styles.heading}>
      <h2>{keyword ? '搜索结果' : category === ALL_CATEGORIES ? '为你推荐' : category}</h2>
      {isKnown && <span>{total < 1 ? items.length : total} 个智能体</span>}
    </header>
  )
}
