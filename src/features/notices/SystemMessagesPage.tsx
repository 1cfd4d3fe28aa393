/*
 * Shows the system notices as a list that can be refreshed and grows towards its end. The page
 * creates one store and hands it to the header and the list, so that marking notices as read
 * changes both. Until there are notices, the body shows a skeleton, an error with a retry button,
 * or an empty state.
 */
import { useHolder } from '@/core/holders'
import { router, usePageHolder } from '@/core/router'
import { haptic } from '@/platform/phone'
import { Icon } from '@/ui/Icon'
import { ListEnd } from '@/ui/ListStates'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { NoticeSkeletonList } from './NoticeSkeletonList'
import { noticeCounts } from './noticeCounts'
import styles from './SystemMessagesPage.module.css'
import { SystemNoticeList } from './SystemNoticeList'
import { countUnread, createSystemNoticeStore, type SystemNoticeStore } from './systemNotices'

export default function SystemMessagesPage() {
  const store = usePageHolder(() => {
    const store = createSystemNoticeStore()
    // The first load belongs to the creation of the store, so that drawing the page again doesn't
    // start another.
    void store.refreshSystemNotices()
    return store
  })
  const items = useHolder(store, (state) => state.items)
  const isLoading = useHolder(store, (state) => state.loading)
  const error = useHolder(store, (state) => state.error)
  // A page that failed is asked for again by a tap, not by each further scroll.
  const loadMore = () => {
    // Reads the store at the moment of the call, because a scroll may come before the page is
    // drawn with a new error.
    if (!store.get().error) void store.loadMoreSystemNotices()
  }

  // The order matters. Notices that are already there stay visible during a reload or after a
  // failure, and a running load hides an earlier error.
  const drawBody = () => {
    if (items.length > 0) return <SystemNoticeList store={store} />
    if (isLoading) return <NoticeSkeletonList />
    if (error) return <SystemMessagesErrorView error={error} onRetry={store.refreshSystemNotices} />
    return <SystemNoticeEmptyState />
  }
  return (
    <div className={styles.page}>
      <SystemMessagesHeader store={store} />
      <ScrollArea onRefresh={store.refreshSystemNotices} onNearEnd={loadMore} nearEnd={200} className={styles.body}>
        {drawBody()}
        {items.length > 0 && <ListEnd rows={items} onSeen={loadMore} />}
      </ScrollArea>
    </div>
  )
}

function SystemMessagesHeader({ store }: { store: SystemNoticeStore }) {
  // Counted from the store's state, so the badge and the button disappear as soon as nothing there
  // is unread.
  const unread = useHolder(store, countUnread)
  // Two places keep track of what is unread: the count for the whole category, and the loaded
  // notices. Both must change, and the notices don't wait for the outcome of the first call.
  const readAll = () => {
    haptic('medium')
    void noticeCounts.markNoticeCategorySeen('system')
    store.markAllLoadedRead()
  }
  const leave = () => {
    haptic()
    void router.back()
  }
  return (
    <header className={styles.header}>
      <button type="button" className={styles.back} aria-label="返回" onClick={leave}>
        <Icon name="arrow_back_ios_new" size={18} />
      </button>
      <h1 className={styles.title}>系统消息</h1>
      {unread > 0 && (
        <>
          <span className={styles.unread} role="status" aria-label={`${unread} 条未读`}>
            {unread}
          </span>
          <button type="button" className={styles.readAll} onClick={readAll}>
            全部已读
          </button>
        </>
      )}
    </header>
  )
}

/**
 * Replaces the list only while there are no notices. The retry is the same refresh as pulling the
 * list down.
 */
function SystemMessagesErrorView({ error, onRetry }: { error: string; onRetry: () => Promise<void> }) {
  const retry = () => {
    haptic('medium')
    void onRetry()
  }
  return (
    <section className={styles.state} role="alert">
      <span className={styles.failed}>
        <Icon name="error_outline" size={28} />
      </span>
      <h2>加载失败</h2>
      <p>{error}</p>
      <button type="button" className={styles.retry} onClick={retry}>
        重试
      </button>
    </section>
  )
}

/**
 * Drawn only if there are no notices, no load is running and no error is set.
 */
const SystemNoticeEmptyState = () => (
  <section className={styles.state}>
    <span className={styles.empty}>
      <Icon name="notifications_none" size={32} />
    </span>
    <h2>暂无系统消息</h2>
    <p>新消息会在这里显示</p>
  </section>
)
