/*
 * Shows the past reports of one agent as a paged list. The list holder does the loading, polling
 * and opening, while this component renders what it holds and hands refreshes, retries and taps
 * back to it.
 */
import { apiErrorTextOr } from '@/core/api'
import { useHolder } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import { PagedList } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { EmptyStateView, LoadErrorView } from '@/ui/states'
import { UNAVAILABLE } from '../report/openReport'
import { CheckupRecordCard } from './CheckupRecordCard'
import styles from './CheckupRecordsPage.module.css'
import { createRecordList } from './records'

export default function CheckupRecordsPage({ agentId }: { agentId: string }) {
  // The holder needs the page, because it polls only while the page is current and opens reports
  // from it.
  const list = usePageHolder((page) => createRecordList(page, agentId))
  // At most one card shows the opening spinner, because the list ignores taps while this id is
  // set.
  const openingId = useHolder(list.openingId)
  return (
    <PageFrame title="查岗记录" onRefresh={list.refresh}>
      <PagedList
        list={list}
        empty={<EmptyStateView icon="receipt_long" title="还没有查岗记录" />}
        failed={(error, retry) => <LoadErrorView message={apiErrorTextOr(error, UNAVAILABLE)} onRetry={retry} />}
      >
        {(records) => (
          <ul className={styles.list}>
            {records.map((record) => (
              <li key={record.id}>
                <CheckupRecordCard
                  record={record}
                  isOpening={openingId === record.id}
                  onOpen={() => void list.open(record)}
                />
              </li>
            ))}
          </ul>
        )}
      </PagedList>
    </PageFrame>
  )
}
