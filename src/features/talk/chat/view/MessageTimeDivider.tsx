import { formatClockTime } from '@/ui/text/times'
import styles from './MessageTimeDivider.module.css'

/** Parts what was written at another time. */
export const MessageTimeDivider = ({ time }: { time: Date }) => (
  <div className={styles.divider}>
    <time dateTime={time.toISOString()}>{formatClockTime(time)}</time>
  </div>
)
