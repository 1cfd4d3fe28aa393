import { formatClockTime } from '@/ui/text/times'
import styles from './MessageTimeDivider.module.css'

/** Separates messages with a longer pause between them. */
export const MessageTimeDivider = ({ time }: { time: Date }) => (
  <div className={styles.divider}>
    <time dateTime={time.toISOString()}>{formatClockTime(time)}</time>
  </div>
)
