/*
 * Shows the title, count, bar and caption that `sparkProgress` works out, so the rules for an
 * inactive spark and for the highest level are kept there.
 */
import type { CSSProperties } from 'react'
import type { ChatSpark } from '@/shared/microChat/records/spark'
import page from './ChatSparkPage.module.css'
import styles from './ProgressPanel.module.css'
import { sparkProgress } from './sparkProgress'

/** The progress towards the next level. */
export function ProgressPanel({ spark }: { spark: ChatSpark }) {
  const { title, count, caption, share } = sparkProgress(spark)
  // `--share` is a fraction from 0 to 1, not a percentage. At 0 the knob is left out, so an empty
  // bar has none at its start.
  return (
    <section className={`${page.card} ${styles.panel}`} data-testid="spark-progress-panel">
      <header className={styles.head}>
        <strong>{title}</strong>
        <b>{count}</b>
      </header>
      <div className={styles.track} style={{ '--share': share } as CSSProperties}>
        <span className={styles.fill} data-testid="spark-progress-fill" />
        {share > 0 && <span className={styles.knob} />}
      </div>
      <p>{caption}</p>
    </section>
  )
}
