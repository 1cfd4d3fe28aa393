/*
 * Lists the user's own agents, with a search, a status filter and a button for creating one. The
 * agents live in the shared `managedAgents` holder: `refresh` makes it load and reports errors,
 * and the page draws whatever the holder contains. `openManagement` starts the first refresh and
 * provides the actions that open other pages and refresh after the return. The search and the
 * filter work on the loaded list and don't load anything.
 */
import { useRef, useState } from 'react'
import { apiErrorTextOr } from '@/core/api'
import { useLoaded } from '@/core/holders'
import { type Page, router, usePageHolder } from '@/core/router'
import { IconButton, PrimaryButton } from '@/ui/buttons'
import { tellFailure } from '@/ui/feedback'
import { closeKeyboardOnDrag } from '@/ui/form/closeKeyboardOnDrag'
import { PageFrame } from '@/ui/PageFrame'
import { SearchField } from '@/ui/SearchField'
import { Spinner } from '@/ui/Spinner'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { EmptyStateView, LoadErrorView, LoadingView } from '@/ui/states'
import look from '../look.module.css'
import styles from './FriendAgentsPage.module.css'
import { ManagedAgentRow } from './ManagedAgentRow'
import { FILTERS, type Filter, findAgents, type ManagedAgent } from './managedAgent'
import { managedAgents } from './managedAgents'
import { OverviewCard } from './OverviewCard'

const FAILURE = '获取智能体列表失败'

/**
 * `isAsked` is true if the user has started it. Otherwise, if there is nothing to show yet, the page itself shows the
 * error.
 */
async function refresh(isAsked = true) {
  // The outcome is taken from the holder's state afterwards, not from the promise.
  await managedAgents.refresh()
  const { error, value } = managedAgents.state.get()
  // If the first load fails, there is no value, and `LoadErrorView` shows the error without a
  // message on top. If a later one fails, the old list still covers that view, so only this
  // message tells the user.
  if (error && (isAsked || value)) tellFailure(error, FAILURE)
}

function openManagement(page: Page) {
  void refresh(false)
  return {
    async create() {
      await router.push('/simCreateQQ')
      // The result of the other page isn't looked at, so the list is loaded again even if nothing
      // was created. This page may have been closed meanwhile, hence the check of `alive`.
      if (page.alive) void refresh()
    },
    async openReviews(agentId: string) {
      // Only a result of exactly `true` causes a refresh; returning without a result leaves the
      // list as it is.
      if ((await router.push('/agentReview', { agentId, type: 2 })) === true && page.alive) void refresh()
    },
  }
}

/**
 * Derived from the function, so an action added there reaches the rows without a second
 * declaration.
 */
export type Management = ReturnType<typeof openManagement>

/** The user's own agents of the messenger. */
export default function FriendAgentsPage() {
  const management = usePageHolder(openManagement)
  // `value` is tested before `error` below, so the error and loading views only appear while there
  // is no list. With a list, `loading` only shows the small spinner in its heading.
  const { value, loading, error } = useLoaded(managedAgents)
  return (
    <PageFrame
      title="智能体管理"
      actions={
        <IconButton icon="add" label="创建智能体" onTap={() => void management.create()} testId="create-friend" />
      }
      fixed
      className={look.look}
      testId="friend-agents"
    >
      {value ? (
        <Agents agents={value} isRefreshing={loading} management={management} />
      ) : error ? (
        <ScrollArea onRefresh={refresh}>
          <LoadErrorView message={apiErrorTextOr(error, FAILURE)} onRetry={() => void refresh(false)} />
          <p className={styles.hint}>也可以下拉页面刷新</p>
        </ScrollArea>
      ) : (
        <LoadingView label="正在加载智能体" message="请稍候，正在同步你的智能体列表" />
      )}
    </PageFrame>
  )
}

interface AgentsProps {
  agents: readonly ManagedAgent[]
  isRefreshing: boolean
  management: Management
}

/**
 * The query and the filter survive a refresh, because this component stays mounted as long as
 * there is a value.
 */
function Agents({ agents, isRefreshing, management }: AgentsProps) {
  const [query, setQuery] = useState('')
  const [filter, setFilter] = useState<Filter>('全部')
  const scroller = useRef<HTMLDivElement>(null)
  // Computed on each render, so the rows and their number always fit the current list, filter and
  // query. `OverviewCard` gets all agents, regardless of the search.
  const found = findAgents(agents, filter, query)
  const choose = (next: Filter) => {
    // Tapping the chosen filter again would otherwise scroll the list to the top for nothing.
    if (next === filter) return
    setFilter(next)
    // Another filter shows other rows, so the old scroll position has no meaning for them.
    scroller.current?.scrollTo({ top: 0, behavior: 'smooth' })
  }
  return (
    <ScrollArea className={styles.area} onRefresh={refresh} scrollRef={scroller} area={closeKeyboardOnDrag}>
      <OverviewCard agents={agents} />
      <SearchField
        value={query}
        onChange={setQuery}
        hint="搜索智能体名称、介绍或标签"
        wholeWords
        className={styles.search}
        testId="agent-management-search"
      />
      <fieldset className={styles.filters} aria-label="状态">
        {FILTERS.map((label) => (
          <button key={label} type="button" aria-pressed={label === filter} onClick={() => choose(label)}>
            {label}
          </button>
        ))}
      </fieldset>
      <header className={styles.heading}>
        <h2>{filter === '全部' ? '全部智能体' : `${filter}智能体`}</h2>
        {isRefreshing && <Spinner size={15} />}
        <span>{found.length} 个</span>
      </header>
      {found.length > 0 ? (
        <ul className={styles.rows}>
          {found.map((agent) => (
            <li key={agent.agentId}>
              <ManagedAgentRow agent={agent} management={management} />
            </li>
          ))}
        </ul>
      ) : (
        <NothingFound isSearch={query.trim() !== ''} filter={filter} onCreate={() => void management.create()} />
      )}
    </ScrollArea>
  )
}

interface NothingFoundProps {
  /**
   * True if the query contains more than spaces. It takes precedence over the filter in the texts,
   * so with both set the user is told to change the search.
   */
  isSearch: boolean
  filter: Filter
  onCreate: () => void
}

/**
 * The title names the filter unless it is '全部', which gives just '暂无智能体'. The button for creating
 * an agent is there in both cases.
 */
const NothingFound = ({ isSearch, filter, onCreate }: NothingFoundProps) => (
  <EmptyStateView
    icon={isSearch ? 'search_off' : 'smart_toy'}
    title={isSearch ? '没有找到智能体' : `暂无${filter === '全部' ? '' : filter}智能体`}
    message={isSearch ? '换个关键词试试，或清空搜索内容' : '创建一个新的智能体，完善头像、设定和介绍'}
    compact
  >
    <PrimaryButton label="创建智能体" height={42} glow={false} onTap={onCreate} />
  </EmptyStateView>
)
