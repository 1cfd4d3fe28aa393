/*
 * Renders the loaded notices as cards, with a heading wherever the day changes, and handles a tap
 * on a card. A tap updates the counts, the list and the screen, in that order, without waiting for
 * the service.
 */
import { Fragment } from 'react'
import { haptic } from '@/platform/phone'
import { isSameDay } from '@/ui/text/times'
import { noticeCounts } from './noticeCounts'
import { daySeparatorText } from './noticeTimes'
import { SystemNoticeCard } from './SystemNoticeCard'
import { showSystemNotice } from './SystemNoticeDetailSheet'
import styles from './SystemNoticeRows.module.css'
import type { SystemNotice } from './systemNotice'
import type { SystemNoticeList } from './systemNotices'

const DaySeparator = ({ day }: { day: Date }) => <h2 className={styles.day}>{daySeparatorText(day)}</h2>

export function SystemNoticeRows({ list, notices }: { list: SystemNoticeList; notices: readonly SystemNotice[] }) {
  // Opening a single notice marks the whole category as seen in noticeCounts, while the list is
  // only told about this one notice.
  const open = (notice: SystemNotice) => {
    haptic()
    void noticeCounts.markNoticeCategorySeen('system')
    list.markNoticeRead(notice)
    void showSystemNotice(notice)
  }
  return notices.map((notice, place) => {
    // Undefined for the first notice, which therefore gets a heading in any case. Notices from
    // Tuesday, Tuesday and Monday get headings above the first and the third.
    const before = notices[place - 1]
    return (
      <Fragment key={notice.id || `at ${place}`}>
        {!(before && isSameDay(before.createTime, notice.createTime)) && <DaySeparator day={notice.createTime} />}
        <SystemNoticeCard notice={notice} onTap={() => open(notice)} />
      </Fragment>
    )
  })
}
