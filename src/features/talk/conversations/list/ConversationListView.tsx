/*
 * Chooses what the list of conversations shows: placeholders, an error, the empty state or the
 * rows. It watches the paged conversations, the delisted chats and the system message separately,
 * and `arrangeEntries` merges them into one list of entries. The order of the early returns
 * decides which state wins.
 */
import { type RefObject, useMemo } from 'react'
import { apiErrorTextOr } from '@/core/api'
import { useHolder } from '@/core/holders'
import { SkeletonBox } from '@/ui/decorations/SkeletonBox'
import { PagedListFooter, RefreshFailedBanner } from '@/ui/PagedList'
import type { RowsPlace } from '@/ui/RowList'
import { EmptyStateView, LoadErrorView } from '@/ui/states'
import styles from './ConversationListView.module.css'
import type { ConversationList } from './conversationList'
import { EntryList } from './EntryList'
import { arrangeEntries } from './listEntries'

interface ConversationListViewProps {
  list: ConversationList
  scrollRef: RefObject<HTMLDivElement | null>
  place: RowsPlace
}

export function ConversationListView({ list, scrollRef, place }: ConversationListViewProps) {
  const { items, loading, hasMore, error } = useHolder(list.state)
  const { items: delisted } = useHolder(list.delisted)
  const system = useHolder(list.system)
  const isComplete = useHolder(list.isComplete)
  // Changes of `loading` or `error` alone keep the same array, so the entries aren't arranged
  // again for them.
  const entries = useMemo(
    () => arrangeEntries({ system, items, delisted, hasMore }),
    [system, items, delisted, hasMore],
  )
  // Comes before the error check, so retrying an empty list shows the placeholders again. An
  // incomplete list also waits here, unless there is an error, which would otherwise stay hidden
  // behind the placeholders.
  if ((items.length === 0 && loading) || (!isComplete && !error)) return <ConversationListSkeleton />
  // If conversations are already loaded, an error doesn't replace them; the banner above the rows
  // reports it.
  if (items.length === 0 && error) return <ListLoadError error={error} list={list} />
  // Tests `entries`, not `items`, because a system message or a delisted chat is enough to fill
  // the list.
  if (entries.length === 0)
    return <EmptyStateView icon="forum_outlined" title="暂无消息" message="去发现更多有趣的角色吧" />
  return (
    <>
      {Boolean(error) && <RefreshFailedBanner onRetry={() => void list.refresh()} />}
      <EntryList list={list} entries={entries} scrollRef={scrollRef} place={place} />
      <PagedListFooter list={list} end="" />
    </>
  )
}

export const ListLoadError = ({ error, list }: { error: unknown; list: ConversationList }) => (
  <LoadErrorView message={apiErrorTextOr(error, '请检查网络后重试')} onRetry={() => void list.refresh()} />
)

/** The widths of the placeholders for names, as parts of the row. */
const NAME_WIDTHS = [0.45, 0.6, 0.35, 0.45, 0.6, 0.35, 0.45]

/**
 * Draws one placeholder row per width, so 0.45 gives a name bar of `45%`. The label tells screen
 * readers that the list is loading.
 */
export const ConversationListSkeleton = () => (
  <div className={styles.skeleton} role="status" aria-label="加载中">
    {NAME_WIDTHS.map((width, place) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: the rows never change
      <div key={place} className={styles.bars}>
        <SkeletonBox shape="circle" width={48} height={48} />
        <div>
          <SkeletonBox width={`${width * 100}%`} height={14} />
          <SkeletonBox height={12} />
        </div>
      </div>
    ))}
  </div>
)
