import { ApiException } from '@/core/api'
import { isEndpointMissing } from '@/core/refusals'
import { showToast } from '@/ui/feedback'
import { type ReportKind, sendContentReport } from './api'
import { showReportSheet } from './ReportSheet'
import type { SubmitReport } from './report'

export interface ReportTarget {
  readonly kind: ReportKind
  readonly id: string
  /** Shown below the sheet's title, for example "晚风有信 的帖子". */
  readonly subject: string
  /** The error message if the service doesn't accept reports of this kind. */
  readonly unavailable?: string
  /** Replaces the toast that thanks the user. */
  readonly thank?: () => void
}

/** Lets the user report something. Returns true if the report has arrived. Errors are shown in the sheet. */
export async function reportContent({ kind, id, subject, unavailable, thank }: ReportTarget): Promise<boolean> {
  const submit: SubmitReport = async (reasonCode, description) => {
    try {
      await sendContentReport(kind, id, { reasonCode, description })
    } catch (error) {
      throw unavailable && isEndpointMissing(error) ? new ApiException(unavailable) : error
    }
  }
  if (!(await showReportSheet(subject, `${kind} ${id}`, submit))) return false
  if (thank) thank()
  else showToast('举报已提交，我们会尽快核实处理')
  return true
}
