import { useState } from 'react'
import { useHolder } from '@/core/holders'
import { useBackGuard } from '@/core/router'
import { createReport, type ReportReason, type SubmitReport } from '@/shared/report/report'
import { RadioButtons } from '@/ui/choices'
import { mustWaitForSending } from '@/ui/feedback'
import { FormMainButton } from '@/ui/form/FormButtons'
import { FormSheet } from '@/ui/form/FormSheet'
import { FormTextField } from '@/ui/form/FormTextField'
import { showAppSheet } from '@/ui/sheets'
import styles from './ReportAgentSheet.module.css'

const REASONS: readonly { value: ReportReason; label: string }[] = [
  { value: 'INAPPROPRIATE_CONTENT', label: '色情低俗或不适内容' },
  { value: 'VIOLENCE', label: '暴力血腥' },
  { value: 'ILLEGAL', label: '违法违规' },
  { value: 'HARASSMENT', label: '辱骂或骚扰' },
  { value: 'SPAM', label: '垃圾广告' },
  { value: 'OTHER', label: '其他问题' },
]

const WORDS = { undescribed: '请补充说明具体问题', failed: '举报提交失败，请重试' }

interface ReportAgentSheetProps {
  agentId: string
  name: string
  submit: SubmitReport
  onClose: (isReported: boolean) => void
}

function ReportAgentSheet({ agentId, name, submit, onClose }: ReportAgentSheetProps) {
  const [report] = useState(() => createReport(`phone-agent ${agentId}`, submit, WORDS))
  const { reason, description, submitting, error } = useHolder(report)
  // If the sheet were closed now, it would return that nothing was reported.
  useBackGuard(() => !mustWaitForSending(report.get().submitting))
  const send = async () => {
    if (await report.send()) onClose(true)
  }
  return (
    <FormSheet
      title="举报智能体"
      subtitle={name}
      onClose={() => submitting || onClose(false)}
      testId="report-agent"
      footer={
        <div className={styles.footer}>
          {error && (
            <p className={styles.error} role="alert">
              {error}
            </p>
          )}
          <FormMainButton
            icon="flag"
            label="提交举报"
            busy={submitting}
            busyLabel="提交中..."
            testId="sim-qq-report-submit"
            onTap={() => void send()}
          />
        </div>
      }
    >
      <h3 className={styles.heading}>选择原因</h3>
      <RadioButtons
        label="选择原因"
        options={REASONS}
        value={reason}
        onChange={submitting ? undefined : report.choose}
      />
      <FormTextField
        label="补充说明"
        hint="请描述你遇到的问题"
        value={description}
        onChange={report.describe}
        maxLength={500}
        minLines={3}
        maxLines={5}
        readOnly={submitting}
        testId="sim-qq-report-description"
      />
    </FormSheet>
  )
}

/** Returns true if the report was sent. */
export const openReportAgentSheet = async (reported: Omit<ReportAgentSheetProps, 'onClose'>): Promise<boolean> =>
  (await showAppSheet<boolean>(({ close }) => <ReportAgentSheet {...reported} onClose={close} />, {
    heightShare: 0.9,
  })) === true
