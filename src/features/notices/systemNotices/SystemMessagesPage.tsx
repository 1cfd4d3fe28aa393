/*
 * Shows the page of system notices: a header with the unread count above a list that can be pulled
 * to refresh and loads page by page. One list holder, created for the page, is shared by the
 * header, the scroll area and the rows, so a notice that is marked as read in a row also changes
 * the count in the header. PagedList chooses between skeleton, empty state, error view and rows.
 */
import { useHolder } from '@/core/holders'
import { router, usePageHolder } from '@/core/router'
import { haptic } from '@/platform/phone'
import { Icon } from '@/ui/Icon'
import { PagedList } from '@/ui/PagedList'
import { PageRoom } from '@/ui/PageFrame'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { useNetworkReturn } from '@/ui/useNetworkReturn'
import { NoticeSkeletonList } from './NoticeSkeletonList'
import { noticeCounts } from './noticeCounts'
import styles from './SystemMessagesPage.module.css'
import { SystemNoticeRows } from './SystemNoticeRows'
import { countUnread, createSystemNoticeList, type SystemNoticeList } from './systemNotices'

export default function SystemMessagesPage() {
  const list = usePageHolder(createSystemNoticeList)
  return (
    <PageRoom>
      <SystemMessagesHeader list={list} />
      <ScrollArea onRefresh={list.refresh} className={styles.body}>
        <PagedList
          list={list}
          loading={<NoticeSkeletonList />}
          empty={<SystemNoticeEmptyState />}
          failed={(_, retry) => <SystemMessagesErrorView onRetry={retry} />}
          failedText="加载更多失败，点击重试"
          end="没有更多消息了"
        >
          {(notices) => <SystemNoticeRows list={list} notices={notices} />}
        </PagedList>
      </ScrollArea>
    </PageRoom>
  )
}

function SystemMessagesHeader({ list }: { list: SystemNoticeList }) {
  // Counts only the notices loaded so far, so the number can grow as further pages arrive. At 0,
  // both the number and the "全部已读" button disappear.
  const unread = useHolder(list.state, ({ items }) => countUnread(items))
  // Two separate stores need the change: noticeCounts tells the service and resets its own count,
  // while the list updates the loaded rows. Neither waits for the other.
  const readAll = () => {
    haptic('medium')
    void noticeCounts.markNoticeCategorySeen('system')
    list.markAllLoadedRead()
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

function SystemMessagesErrorView({ onRetry }: { onRetry: () => void }) {
  // Passes `onRetry` itself rather than `retry`, so that the phone only vibrates for a tap and not
  // for an automatic attempt.
  useNetworkReturn(onRetry)
  const retry = () => {
    haptic('medium')
    onRetry()
  }
  return (
    <section className={styles.state} role="alert">
      <span className={styles.failed}>
        <Icon name="error_outline" size={28} />
      </span>
      <h2>加载失败</h2>
      <p>加载失败，请下拉重试</p>
      <button type="button" className={styles.retry} onClick={retry}>
        重试
      </button>
    </section>
  )
}

const SystemNoticeEmptyState = () => (
  <section className={styles.state}>
    <span className={styles.empty}>
      <Icon name="notifications_none" size={32} />
    </span>
    <h2>暂无系统消息</h2>
    <p>新消息会在这里显示</p>
  </section>
)
