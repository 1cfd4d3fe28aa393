import { useState } from 'react'
import { useHolder } from '@/core/holders'
import { useBackGuard } from '@/core/router'
import { IconButton } from '@/ui/buttons'
import { mustWaitForSending } from '@/ui/feedback'
import { FormErrorBanner } from '@/ui/form/FormErrorBanner'
import { TextInput } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { countGraphemes } from '@/ui/text/graphemes'
import styles from './ReportSheet.module.css'
import { createReport, REPORT_REASONS, type SubmitReport } from './report'

interface ReportSheetProps {
  /** what is reported, such as "举报这条 AI 消息" */
  subtitle: string
  reported: string
  submit: SubmitReport
  onClose: (reported: boolean) => void
}

function ReportSheet({ subtitle, reported, submit, onClose }: ReportSheetProps) {
  const [report] = useState(() => createReport(reported, submit))
  const { reason, description, submitting, error } = useHolder(report)
  // If the sheet was closed while it sends, it would return false although the report may arrive.
  useBackGuard(() => !mustWaitForSending(report.get().submitting))
  const send = async () => {
    if (await report.send()) onClose(true)
  }
  return (
    <AppBottomSheet
      testId="report-sheet"
      padding="4px 18px 14px"
      footer={
        <button type="button" className={styles.submit} disabled={submitting} aria-busy={submitting} onClick={send}>
          <span key={submitting ? 'loading' : 'flag'} className={styles.submitMark}>
            {submitting ? <Spinner size={18} color="currentColor" /> : <Icon name="flag" size={18} />}
          </span>
          {submitting ? '正在提交' : '确认举报'}
        </button>
      }
    >
      <header className={styles.header}>
        <span className={styles.mark}>
          <Icon name="flag" size={20} />
        </span>
        <div className={styles.heading}>
          <h2>提交举报</h2>
          <p>{subtitle}</p>
        </div>
        <IconButton icon="close" label="关闭" size={22} onTap={submitting ? undefined : () => onClose(false)} />
      </header>
      <div className={styles.reasons}>
        {REPORT_REASONS.map(({ code, label, icon }) => (
          <button
            key={code}
            type="button"
            className={styles.reason}
            aria-pressed={code === reason}
            disabled={submitting}
            onClick={() => report.choose(code)}
          >
            <Icon name={icon} size={19} />
            <span className={styles.label}>{label}</span>
            {code === reason && <Icon name="check_circle" size={17} />}
          </button>
        ))}
      </div>
      <DescriptionField
        text={description}
        isRequired={reason === 'OTHER'}
        disabled={submitting}
        onChange={report.describe}
      />
      <FormErrorBanner message={error} />
    </AppBottomSheet>
  )
}

const LONGEST = 500

function DescriptionField(props: {
  text: string
  isRequired: boolean
  disabled: boolean
  onChange: (text: string) => void
}) {
  const { text, isRequired, disabled, onChange } = props
  return (
    <div className={styles.description}>
      <TextInput
        value={text}
        onChange={onChange}
        hint={isRequired ? '具体说明（必填）' : '补充说明（选填）'}
        maxLength={LONGEST}
        minLines={3}
        maxLines={5}
        disabled={disabled}
      />
      <span className={styles.counter}>
        {countGraphemes(text)}/{LONGEST}
      </span>
    </div>
  )
}

/**
 * Lets the user report something. Returns true if the report has arrived; the caller then thanks the user. `reported`
 * is passed to `createReport`.
 */
export async function showReportSheet(subtitle: string, reported: string, submit: SubmitReport): Promise<boolean> {
  const isReported = await showAppSheet<boolean>(
    ({ close }) => <ReportSheet subtitle={subtitle} reported={reported} submit={submit} onClose={close} />,
    { heightShare: 0.88, barrier: 0.64 },
  )
  return isReported ?? false
}
