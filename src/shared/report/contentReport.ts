import { ApiException } from '@/core/api'
import { isEndpointMissing } from '@/core/refusals'
import { showToast } from '@/ui/feedback'
import { type ReportKind, sendContentReport } from './api'
import { showReportSheet } from './ReportSheet'
import type { SubmitReport } from './report'

export interface ReportTarget {
  readonly kind: ReportKind
  readonly id: string
  /** Shown over the sheet: "晚风有信 的帖子". */
  readonly subject: string
  /** Said when the service takes no reports of this kind. */
  readonly unavailable?: string
  /** In place of the toast that thanks. */
  readonly thank?: () => void
}

/** Lets the user report something; true when the report has arrived. Failures stay inside the sheet. */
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
