import { ApiException, apiPost, encodePathSegment, raisingCall } from '@/core/api'
import { isEndpointMissing } from '@/core/refusals'
import { showToast } from '@/ui/feedback'
import { showReportSheet } from './ReportSheet'
import type { ReportReason } from './report'

/** What can be reported, as the service names it in the path. An agent of the app is a "standard-agent". */
export type ReportKind =
  | 'standard-agent'
  | 'message'
  | 'story'
  | 'post'
  | 'comment'
  | 'live-room'
  | 'micro-product'
  | 'user-avatar'
  | 'user-background'
  | 'user-nickname'
  | 'user-bio'

export const REPORT_FAILED = '举报提交失败'

export interface ContentReport {
  readonly reasonCode: ReportReason
  readonly description: string | undefined
}

/** The one request for reports. */
export const sendContentReport = (
  kind: ReportKind,
  id: string,
  { reasonCode, description }: ContentReport,
  further: Readonly<Record<string, string>> = {},
): Promise<unknown> =>
  raisingCall(
    REPORT_FAILED,
    apiPost(`/content-report/${kind}/${encodePathSegment(id)}`, {
      body: { reasonCode, description: description ?? null, ...further },
    }),
  )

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
  const isReported = await showReportSheet(subject, async (reasonCode, description) => {
    try {
      await sendContentReport(kind, id, { reasonCode, description })
    } catch (error) {
      throw unavailable && isEndpointMissing(error) ? new ApiException(unavailable) : error
    }
  })
  if (!isReported) return false
  if (thank) thank()
  else showToast('举报已提交，我们会尽快核实处理')
  return true
}
