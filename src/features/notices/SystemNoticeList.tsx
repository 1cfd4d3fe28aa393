/*
 * Draws the state of the system notice store as one list, with a day heading wherever the day
 * changes and a footer for the next page. The component keeps no list of its own: a tap changes
 * the store, and the changed state comes back through `useHolder`. The footer's retry also goes to
 * the store.
 */
import { Fragment } from 'react'
import { useHolder } from '@/core/holders'
import { haptic } from '@/platform/phone'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import { isSameDay } from '@/ui/text/times'
import { noticeCounts } from './noticeCounts'
import { daySeparatorText } from './noticeTimes'
import { SystemNoticeCard } from './SystemNoticeCard'
import { showSystemNotice } from './SystemNoticeDetailSheet'
import styles from './SystemNoticeList.module.css'
import type { SystemNotice, SystemNoticeListState, SystemNoticeStore } from './systemNotices'

const DaySeparator = ({ day }: { day: Date }) => <h2 className={styles.day}>{daySeparatorText(day)}</h2>

/** The notices by day, and under them how it goes on. */
export function SystemNoticeList({ store }: { store: SystemNoticeStore }) {
  const state = useHolder(store)
  const open = (notice: SystemNotice) => {
    haptic()
    void noticeCounts.markNoticeCategorySeen('system')
    // This has to be the very object from `state.items`, because the store finds the notice to
    // mark by identity. A copy would stay unread on the screen.
    store.markNoticeRead(notice)
    void showSystemNotice(notice)
  }
  return (
    <>
      {state.items.map((notice, place) => {
        // Undefined for the first notice, which therefore gets a heading. Only neighbours are
        // compared, so the order by time matters: 3 May 18:00, 3 May 09:00, 2 May 22:00 gives
        // headings above the first and third, but a mixed order would repeat a day.
        const before = state.items[place - 1]
        return (
          <Fragment key={notice.id || `at ${place}`}>
            {!(before && isSameDay(before.createTime, notice.createTime)) && <DaySeparator day={notice.createTime} />}
            <SystemNoticeCard notice={notice} onTap={() => open(notice)} />
          </Fragment>
        )
      })}
      <NoticeListFooter {...state} onRetry={() => void store.loadMoreSystemNotices()} />
    </>
  )
}

type NoticeListFooterProps = Pick<SystemNoticeListState, 'loadingMore' | 'hasMore' | 'error'> & { onRetry: () => void }

function NoticeListFooter({ loadingMore, hasMore, error, onRetry }: NoticeListFooterProps) {
  // Checked first, because `hasMore` is still true after a failed page and would hide the error
  // behind an empty gap.
  if (error)
    return (
      <button type="button" className={styles.retry} onClick={onRetry}>
        <Icon name="refresh" size={16} />
        {error}
        <b>点击重试</b>
      </button>
    )
  if (loadingMore)
    return (
      <div className={styles.more}>
        <Spinner size={20} />
      </div>
    )
  return hasMore ? <div className={styles.gap} /> : <p className={styles.end}>没有更多消息了</p>
}
