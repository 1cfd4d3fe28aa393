/*
 * Draws the found agents and players of one tab as a scrolling list that asks for further pages as
 * its end comes near. The search controller owns the rows and the paging state; this list only
 * reports scrolling and retries to it. A new page comes back as a longer items array, and the
 * footer tells whether more is loading, failed, still to come or finished.
 */
import { memo } from 'react'
import { router } from '@/core/router'
import { openAgentEntry } from '@/shared/agents'
import { AgentCardBadge } from '@/shared/agents/AgentCardBadge'
import { avatarPlaceholderColor } from '@/shared/avatars/avatarPlaceholderColor'
import { isDeletedUserName } from '@/shared/people/deletedUser'
import { Tappable } from '@/ui/buttons'
import { LoadingDots } from '@/ui/dots'
import { Icon } from '@/ui/Icon'
import { ListEnd } from '@/ui/ListStates'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { formatCompactCount } from '@/ui/text/formatCompactCount'
import type { AgentResult, PlayerResult } from './records'
import { LoadMoreRetryFooter } from './SearchNotices'
import styles from './SearchRows.module.css'
import type { SearchController, SearchTabResults } from './searchController'

interface SearchResultsListProps {
  /**
   * The part of the state for the tab on view. The controller's paging calls take no tab and work
   * on its own current one, so both should mean the same tab.
   */
  results: SearchTabResults
  search: SearchController
}

export function SearchResultsList({ results, search }: SearchResultsListProps) {
  const { items } = results
  // Both the scroll area and the end marker call this, so several calls may come for one page. The
  // controller ignores those that arrive while a page is loading, after a failure or at the end.
  const loadMore = () => void search.loadMoreSearchResults()
  return (
    <ScrollArea className={styles.list} onNearEnd={loadMore} nearEnd={300} testId="search-results">
      {items.map((result, place) => {
        // the service may send one id twice
        const key = `${result.id} ${place}`
        // Pages are only added at the end, so a row keeps its place and with it its key. An id 7
        // at places 0 and 10 gives the keys "7 0" and "7 10".
        return result.isAgent ? (
          <SearchAgentRow key={key} agent={result} />
        ) : (
          <SearchPlayerRow key={key} player={result} />
        )
      })}
      <ListEnd rows={items} onSeen={loadMore} />
      <Footer results={results} onRetry={() => void search.resumeLoadMore()} />
    </ScrollArea>
  )
}

/**
 * The order of the checks matters. A failed further page leaves hasMore true, so the error has to
 * be looked at before hasMore, or the retry button would never appear.
 */
function Footer({ results, onRetry }: { results: SearchTabResults; onRetry: () => void }) {
  if (results.loadingMore)
    return (
      <div className={styles.dots}>
        <LoadingDots />
      </div>
    )
  if (results.loadMoreErrorText) return <LoadMoreRetryFooter onRetry={onRetry} />
  // While more can be loaded an empty block stands here; the closing line comes only once the
  // service has said that nothing follows.
  return results.hasMore ? <div className={styles.room} /> : <p className={styles.end}>— 没有更多了 —</p>
}

/**
 * memo pays off because the controller copies the old result objects by reference into the longer
 * array: rows already drawn get the same agent and are skipped when a page is added.
 */
const SearchAgentRow = memo(({ agent }: { agent: AgentResult }) => (
  <Tappable
    className={styles.card}
    onTap={() => openAgentEntry(agent.id, agent.cardType)}
    testId={`search-agent-${agent.id}`}
  >
    <span className={styles.content}>
      <span className={styles.agentPicture}>
        <CachedImageView
          src={agent.avatarUrl}
          variant="thumb"
          style={{ background: avatarPlaceholderColor(agent.avatarUrl) }}
          errorView={<Icon name="smart_toy" size={24} className={styles.missing} />}
        />
        <i className={styles.online} />
      </span>
      <span className={styles.words}>
        <span className={styles.title}>
          <span className={styles.name}>{agent.name}</span>
          <AgentCardBadge cardType={agent.cardType} />
        </span>
        <span className={styles.introduction} style={{ WebkitLineClamp: 4 }}>
          {agent.introduction}
        </span>
        <span className={styles.numbers}>
          <Icon name="bolt" size={14} color="#f2c66d" />
          <span className={styles.count} style={{ marginLeft: 10 }}>
            <Icon name="link" size={13} />
            {formatCompactCount(agent.connectCount)}
          </span>
        </span>
      </span>
    </span>
  </Tappable>
))

/**
 * A deleted user is recognised by the name alone, and the row then gets no tap handler, so no
 * author page opens. The follow label is a plain span without a handler of its own. Unlike the
 * agent row, this one leaves out the introduction when it is empty.
 */
const SearchPlayerRow = memo(({ player }: { player: PlayerResult }) => (
  <Tappable
    className={styles.card}
    onTap={isDeletedUserName(player.name) ? undefined : () => void router.push('/authorPage', player.id)}
    testId={`search-player-${player.id}`}
  >
    <span className={styles.content}>
      <CachedImageView
        src={player.avatarUrl}
        variant="thumb"
        width={50}
        height={50}
        className={styles.playerPicture}
        style={{ background: avatarPlaceholderColor(player.avatarUrl) }}
        errorView={<Icon name="person" size={24} className={styles.missing} />}
      />
      <span className={styles.words}>
        <span className={styles.name}>{player.name}</span>
        {player.introduction && (
          <span className={styles.introduction} style={{ WebkitLineClamp: 2 }}>
            {player.introduction}
          </span>
        )}
        <span className={styles.numbers}>
          <span className={styles.count}>
            <Icon name="people_alt" size={14} />
            {formatCompactCount(player.fanCount)}
          </span>
          <span className={styles.follow}>关注</span>
        </span>
      </span>
    </span>
  </Tappable>
))
