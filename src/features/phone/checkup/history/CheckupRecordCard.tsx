/*
 * Draws one past report as a tappable card. The report type chooses the accent and the emblem,
 * while the state chooses the label, the icon at the end and the data-state values for the styles.
 * The card keeps no state of its own and passes a tap to its parent in every state, so what a tap
 * does to a pending or failed record is decided there.
 */
import { accentStyle } from '@/ui/accent'
import { Tappable } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import { formatMonthDayTime } from '@/ui/text/times'
import { type CheckupRecord, isRecordPending } from '../records'
import { reportLookOf } from '../reportLooks'
import styles from './CheckupRecordCard.module.css'

/**
 * Record demands an entry for each state, so a state added to the type doesn't compile here until
 * it has a label and an icon.
 */
const STATES: Record<CheckupRecord['state'], { label: string; end: IconName }> = {
  queued: { label: '排队中', end: 'hourglass_empty' },
  running: { label: '生成中', end: 'hourglass_empty' },
  succeeded: { label: '已完成', end: 'chevron_right' },
  failed: { label: '已退费', end: 'currency_exchange' },
}

interface CheckupRecordCardProps {
  record: CheckupRecord
  /**
   * Puts a spinner in place of the emblem's icon. A pending record shows the spinner even if this
   * is false.
   */
  isOpening: boolean
  onOpen: () => void
}

export function CheckupRecordCard({ record, isOpening, onOpen }: CheckupRecordCardProps) {
  const { reportType, title, summary, energyCost, state, createTime } = record
  const { accent, icon } = reportLookOf(reportType)
  const { label, end } = STATES[state]
  return (
    <Tappable className={styles.card} style={accentStyle(accent)} onTap={onOpen} testId={`record-${state}`}>
      <span className={styles.emblem}>
        {isOpening || isRecordPending(record) ? <Spinner size={20} /> : <Icon name={icon} size={22} />}
      </span>
      <span className={styles.words}>
        <span className={styles.top}>
          <strong>{title}</strong>
          <time>{formatMonthDayTime(createTime)}</time>
          <span className={styles.state} data-state={state}>
            {label}
          </span>
        </span>
        <span className={styles.summary}>{summary || '点击查看本次生成内容'}</span>
        <span className={styles.cost}>
          <Icon name="bolt" size={13} />
          {energyCost} 能量
        </span>
      </span>
      <span className={styles.end} data-state={state}>
        <Icon name={end} size={18} />
      </span>
    </Tappable>
  )
}
