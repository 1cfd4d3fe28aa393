import { Icon, type IconName } from '@/ui/Icon'
import styles from './ReviewRecordCard.module.css'
import { formatReviewTime, type ReviewRecord } from './reviewRecords'

interface InfoBoxProps {
  icon: IconName
  title: string
  body: string
  footnote?: string
  /** Shows the text in red, because it says what went wrong. */
  isFault?: boolean
}

export const InfoBox = ({ icon, title, body, footnote, isFault }: InfoBoxProps) => (
  <section className={styles.box} data-fault={isFault ? '' : undefined}>
    <h3>
      <Icon name={icon} size={17} />
      {title}
    </h3>
    <p>{body}</p>
    {footnote && <small>{footnote}</small>}
  </section>
)

export function ReviewRecordCard({ record, isLatest }: { record: ReviewRecord; isLatest: boolean }) {
  const { attempt, reviewer, reason, appeal, rejectedAt, appealedAt } = record
  return (
    <li className={styles.record} data-latest={isLatest ? '' : undefined}>
      <article className={styles.card}>
        <header className={styles.title}>
          <h2>第 {attempt} 次审核未通过</h2>
          {isLatest && <span className={styles.latest}>最新</span>}
        </header>
        <p className={styles.fact}>{formatReviewTime(rejectedAt)}</p>
        <p className={styles.fact}>审核人：{reviewer}</p>
        <InfoBox icon="report_problem_outlined" title="不通过原因" body={reason} isFault />
        {appeal && (
          <InfoBox
            icon="rate_review_outlined"
            title="你提交的复审理由"
            body={appeal}
            footnote={appealedAt && `提交时间：${formatReviewTime(appealedAt)}`}
          />
        )}
      </article>
    </li>
  )
}
