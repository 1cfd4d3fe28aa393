import { apiPost, encodePathSegment, raisingCall } from '@/core/api'
import type { ReportReason } from './report'

/** What can be reported. The name is part of the request's path. "standard-agent" is an agent of the app itself. */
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

const REPORT_FAILED = '举报提交失败'

export interface ContentReport {
  readonly reasonCode: ReportReason
  readonly description: string | undefined
}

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

/** For agents of the simulated phone. */
export const sendPhoneAgentReport = (agentId: string, { reasonCode, description }: ContentReport): Promise<unknown> =>
  raisingCall(REPORT_FAILED, apiPost('/deziv/agent/report', { body: { modelId: agentId, reasonCode, description } }))
