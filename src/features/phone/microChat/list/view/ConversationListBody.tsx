/*
 * Watches three holders, namely the shared conversations, this page's search text and selection,
 * and the shared scroll position, and draws the list from them. arrangeList merges conversations
 * and delisted chats under the current view, and the result decides between the loading, error,
 * empty, no-match and row views. The banner for a partial load stands apart from that choice, so
 * rows that did arrive stay usable below it.
 */
import { useMemo, useRef } from 'react'
import { useHolder } from '@/core/holders'
import type { MergedConversation } from '@/shared/delistedChats'
import { RefreshFailedBanner } from '@/ui/PagedList'
import { RowList } from '@/ui/RowList'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { EmptyStateView, LoadErrorView, LoadingView } from '@/ui/states'
import type { ConversationEntry } from '../conversationEntry'
import { loadFailureText } from '../listFailures'
import { arrangeList, type ListPage } from '../listPage'
import { microChatList } from '../microChatList'
import styles from './ConversationListBody.module.css'
import { ConversationRow } from './ConversationRow'
import { DelistedRow } from './DelistedRow'

const keyOf = (row: MergedConversation<ConversationEntry>) => {
  // The prefix keeps these keys apart from those of ordinary rows, which begin with "true " or
  // "false ".
  if ('delisted' in row) return `delisted_${row.delisted.agentId}`
  const { isGroup, targetId, conversationId } = row.conversation
  // With isGroup in the key, a group and an agent that share the id 7 stay two rows: "true 7" and
  // "false 7". An empty targetId gives way to the conversationId.
  return `${isGroup} ${targetId || conversationId}`
}

/** The list's rows, or the reason why there are none. */
export function ConversationListBody({ page }: { page: ListPage }) {
  const { entries, delisted, loading, error, isPartial } = useHolder(microChatList.state)
  const view = useHolder(page.state)
  const place = useHolder(microChatList.place)
  const scroller = useRef<HTMLDivElement>(null)
  const rows = useMemo(() => arrangeList({ entries, delisted }, view), [entries, delisted, view])
  const { query, selected } = view

  // Judged before the search is applied: 3 conversations with 0 matching rows lead to the no-match
  // view, not to the one for an empty list.
  const isKnown = entries.length > 0 || delisted.length > 0
  // This return has to stay below the hooks, because React needs them to run in the same order on
  // each render.
  if (loading) return <LoadingView />
  return (
    <ScrollArea scrollRef={scroller} place={place} onRefresh={page.refresh} className={styles.room}>
      {isPartial && entries.length > 0 && <RefreshFailedBanner text="部分会话没有加载出来" onRetry={page.retry} />}
      {error && entries.length === 0 ? (
        <LoadErrorView message={loadFailureText(error)} onRetry={page.retry} />
      ) : !isKnown ? (
        <EmptyStateView icon="forum_outlined" title="暂无消息" message="你可以点击右上角 + 添加好友或创建群聊" />
      ) : rows.length === 0 ? (
        <EmptyStateView
          icon="search_off"
          title="没有匹配的会话"
          message={`未找到与“${query.trim()}”相关的联系人、群聊或最近消息`}
          testId="sim-qq-message-search-empty"
        />
      ) : (
        <RowList rows={rows} keyOf={keyOf} rowHeight={72} scrollRef={scroller} place={place}>
          {(row) =>
            'delisted' in row ? (
              <DelistedRow chat={row.delisted} isLast={row === rows.at(-1)} />
            ) : (
              <ConversationRow
                entry={row.conversation}
                page={page}
                isSelected={selected?.has(row.conversation.targetId)}
                isLast={row === rows.at(-1)}
              />
            )
          }
        </RowList>
      )}
    </ScrollArea>
  )
}
