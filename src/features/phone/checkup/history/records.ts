import { poller } from '@/core/appLife'
import { stateHolder, type Watchable } from '@/core/holders'
import { pagedHolder } from '@/core/pagedHolder'
import type { Page } from '@/core/router'
import { showToast } from '@/ui/feedback'
import { fetchRecords } from '../api'
import { type CheckupRecord, isRecordPending } from '../records'
import { openReport } from '../report/openReport'

/** The past reports about an agent. The list is updated while a report is being written. */
export function createRecordList(page: Page, agentId: string) {
  const list = pagedHolder<CheckupRecord>({
    load: (_, __, cursor) => fetchRecords(agentId, cursor),
    keyOf: ({ id }) => id,
  })
  const openingId = stateHolder<string | undefined>(undefined)

  const polling = poller(page, {
    every: 3000,
    followApp: true,
    when: () => page.isCurrent() && !list.state.get().loading && !list.state.get().loadingMore,
    // keeps the other pages of the list, and ignores failures, because the next load follows soon
    tick: () => list.renew({ quietly: true }),
  })
  list.state.watch(({ items }) => (items.some(isRecordPending) ? polling.start() : polling.stop()))

  return {
    ...list,
    openingId: openingId as Watchable<string | undefined>,
    async open(record: CheckupRecord) {
      if (openingId.get()) return
      if (isRecordPending(record)) return list.renew()
      if (record.state === 'failed') return showToast(record.errorMessage || '生成失败，能量已退回')
      if (!record.reportId) return showToast('报告正在入库，请稍后刷新')
      openingId.set(record.id)
      await openReport(page, record.reportId)
      openingId.set(undefined)
    },
  }
}
