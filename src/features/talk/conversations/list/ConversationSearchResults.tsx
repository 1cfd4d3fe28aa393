/*
 * Filters the loaded conversations by the search query and keeps loading further pages while there
 * are any. It reads the same `ConversationList` as the normal view, so pages loaded here are also
 * available there.
 */
import { type RefObject, useMemo } from 'react'
import { useHolder } from '@/core/holders'
import { PagedListFooter } from '@/ui/PagedList'
import { EmptyStateView } from '@/ui/states'
import { ConversationListSkeleton, ListLoadError } from './ConversationListView'
import type { ConversationList } from './conversationList'
import { EntryList } from './EntryList'
import { findEntries } from './listEntries'

interface ConversationSearchResultsProps {
  list: ConversationList
  scrollRef: RefObject<HTMLDivElement | null>
}

/** Pause between two pages, which load without the user scrolling. */
const PAUSE_MS = 500

export function ConversationSearchResults({ list, scrollRef }: ConversationSearchResultsProps) {
  const { query } = useHolder(list.search)
  const { items, loading, hasMore, error, moreError } = useHolder(list.state)
  const { items: delisted } = useHolder(list.delisted)
  const system = useHolder(list.system)
  const found = useMemo(
    () => (query === '' ? [] : findEntries({ system, items, delisted, hasMore }, query)),
    [system, items, delisted, hasMore, query],
  )
  // Stands in for the list in the footer, with a delay of 500 ms before each further page.
  // Memoized so that the footer gets the same object on each render; `retryMore` has no added
  // delay.
  const further = useMemo(
    () => ({
      state: list.state,
      retryMore: list.retryMore,
      async loadMore() {
        await new Promise((resolve) => setTimeout(resolve, PAUSE_MS))
        await list.loadMore()
      },
    }),
    [list],
  )
  // Checked first, so an empty query shows the hint even while the list is loading or has failed.
  if (query === '') return <EmptyStateView icon="search" title="搜索角色或消息" />
  if (items.length === 0 && loading) return <ConversationListSkeleton />
  if (items.length === 0 && error) return <ListLoadError error={error} list={list} />
  // "Nothing found" waits until `hasMore` is false, because a later page may still match. After a
  // failed page, `moreError` keeps the footer visible so that the user can retry.
  return (
    <>
      <EntryList list={list} entries={found} scrollRef={scrollRef} />
      {found.length === 0 && !hasMore && <EmptyStateView icon="search_off" title={`没有找到「${query}」`} />}
      {/* Only loaded conversations can be found, so further pages are loaded until the results fill the screen. */}
      {(hasMore || Boolean(moreError)) && <PagedListFooter list={further} end="" />}
    </>
  )
}
