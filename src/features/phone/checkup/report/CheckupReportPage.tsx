/*
 * Chooses the view for a report by its type and puts it into a common page frame with a chip that
 * marks the data as simulated. Location reports leave early, because DayPage takes the whole
 * report and replaces the frame as well.
 */
import type { ComponentType } from 'react'
import type { JsonObject } from '@/core/json'
import { PageFrame } from '@/ui/PageFrame'
import { DayPage } from '../locationMap/DayPage'
import type { CheckupReport } from '../records'
import { Album } from './Album'
import { Bills } from './Bills'
import { Browsing } from './Browsing'
import { Calls } from './Calls'
import styles from './CheckupReportPage.module.css'
import { Memos } from './Memos'
import { Music } from './Music'
import { Orders } from './Orders'
import { PlainRows } from './PlainRows'
import { ScreenTime } from './ScreenTime'
import { Threads } from './Threads'

/**
 * Each view gets only the payload and reads its own fields from it. The keys have to match
 * exactly, so "calls" would end up in PlainRows.
 */
const VIEWS = new Map<string, ComponentType<{ payload: JsonObject }>>(
  Object.entries({
    MESSAGES: Threads,
    CALLS: Calls,
    ACTIVITY: ScreenTime,
    PAYMENTS: Bills,
    ORDERS: Orders,
    PHOTOS: Album,
    BROWSER: Browsing,
    NOTES: Memos,
    MUSIC: Music,
  }),
)

/** One report about the agent's phone. It looks like the app that it is about. */
export default function CheckupReportPage({ report }: { report: CheckupReport }) {
  const { reportType, title, payload } = report
  if (reportType === 'LOCATION') return <DayPage report={report} />
  // Capitalized because JSX takes a lowercase name for an HTML tag.
  const View = VIEWS.get(reportType) ?? PlainRows
  const isActivity = reportType === 'ACTIVITY'
  return (
    <PageFrame
      title={isActivity ? '应用使用情况' : title}
      actions={<span className={styles.chip}>{isActivity ? '模拟' : '模拟数据'}</span>}
    >
      <div className={styles.content}>
        <View payload={payload} />
      </div>
    </PageFrame>
  )
}
