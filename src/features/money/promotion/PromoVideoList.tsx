/*
 * Shows the submitted promotion videos with their review status, or a note if there are none yet.
 * The list remembers which record is open and passes that down, so the items keep no state of
 * their own. A tap travels back up through `onTap` and opens or closes the reason for a rejection.
 */
import { type CSSProperties, useState } from 'react'
import { Icon, type IconName } from '@/ui/Icon'
import { SectionHeading } from '@/ui/SectionHeading'
import { formatAge, formatMonthDayTime } from '@/ui/text/times'
import type { PromoVideoRecord, PromoVideoStatus } from './api'
import styles from './PromoVideoList.module.css'

/**
 * The record type demands an entry for each status, so a new status doesn't compile until it has a
 * label, color and icon here. The color reaches the style sheet as `--tone`.
 */
const STATUSES: Record<PromoVideoStatus, { label: string; color: string; icon: IconName }> = {
  pending: { label: '待审核', color: 'var(--gold)', icon: 'hourglass_top' },
  rewarded: { label: '已发放奖励', color: 'var(--mint)', icon: 'check_circle' },
  rejected: { label: '未通过', color: '#ff7a8a', icon: 'error_outline' },
}

export function PromoVideoList({ records }: { records: readonly PromoVideoRecord[] }) {
  // A single id, so opening one record closes the other. Being an id and not a position, it still
  // fits the same record when a refresh puts new ones in front.
  const [openId, setOpenId] = useState<string>()
  return (
    <section>
      <header className={styles.listHead}>
        <SectionHeading title="上传记录" />
        <small>共 {records.length} 条</small>
      </header>
      {records.length === 0 && (
        <div className={styles.empty}>
          <Icon name="movie" size={52} />
          暂无上传记录
          <small>提交推广视频后会在此显示</small>
        </div>
      )}
      <ul className={styles.records}>
        {records.map((record, place) => (
          <PromoVideoItem
            key={record.id}
            record={record}
            place={place}
            isOpen={record.id === openId}
            onTap={() => setOpenId(record.id === openId ? undefined : record.id)}
          />
        ))}
      </ul>
    </section>
  )
}

interface PromoVideoItemProps {
  record: PromoVideoRecord
  /**
   * Position in the list, starting at 0.
   */
  place: number
  isOpen: boolean
  /**
   * Called for a tap on a rejected record, because the button of the others is disabled.
   */
  onTap: () => void
}

/**
 * Draws one record as a button that can be tapped just when there is a reason to read. For the
 * other statuses `aria-expanded` is left out, so that screen readers don't announce something to
 * unfold. `--place` stops at 8: the record at place 3 gets 3, and the one at place 20 gets 8.
 * Without a creation time the age stays blank.
 */
function PromoVideoItem({ record, place, isOpen, onTap }: PromoVideoItemProps) {
  const { status, createdAt, videoUrl, reason } = record
  const { label, color, icon } = STATUSES[status]
  const isRejected = status === 'rejected'
  return (
    <li style={{ '--tone': color, '--place': Math.min(place, 8) } as CSSProperties}>
      <button type="button" disabled={!isRejected} aria-expanded={isRejected ? isOpen : undefined} onClick={onTap}>
        <span className={styles.status}>
          <b>
            <Icon name={icon} size={14} />
            {label}
          </b>
          <small>{createdAt && formatAge(createdAt, { days: 7, date: formatMonthDayTime })}</small>
        </span>
        <span className={styles.address}>
          <Icon name="movie" size={16} />
          <span>{videoUrl}</span>
        </span>
        {isRejected && !isOpen && <small>点击查看未通过原因</small>}
        {isRejected && isOpen && (
          <span className={styles.reason}>
            <strong>未通过原因</strong>
            {reason}
          </span>
        )}
      </button>
    </li>
  )
}
