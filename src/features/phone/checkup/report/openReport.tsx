import { lazyScreen, type Page, router } from '@/core/router'
import { tellEnergyShortage } from '@/shared/energyShortage'
import { showToast, tellFailure } from '@/ui/feedback'
import { fetchReport } from '../api'

const CheckupReportPage = lazyScreen(() => import('./CheckupReportPage'))

export const UNAVAILABLE = '查岗服务暂时不可用，请稍后重试'

export function tellCheckupFailure(error: unknown) {
  if (!tellEnergyShortage(error)) tellFailure(error, UNAVAILABLE, showToast)
}

/**
 * Loads and shows a report, unless the user has opened another page meanwhile. `unread` replaces the error message for
 * a report that was just paid for, because the user can still open it later.
 */
export async function openReport(
  page: Pick<Page, 'alive' | 'isCurrent'>,
  reportId: string,
  unread?: string,
): Promise<void> {
  try {
    const report = await fetchReport(reportId)
    if (page.isCurrent()) void router.pushPage(<CheckupReportPage report={report} />, { look: 'phone' })
  } catch (error) {
    if (!page.alive) return
    if (unread) showToast(unread, { long: true })
    else tellCheckupFailure(error)
  }
}
