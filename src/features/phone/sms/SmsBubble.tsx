/*
 * Draws one message, with a time above it if `showsTime` finds a long enough gap to the one
 * before.
 */
import { memo } from 'react'
import { formatClockTime, formatMonthDay } from '@/ui/text/times'
import type { SmsMessage } from './records'
import styles from './SmsBubble.module.css'

const PAUSE = 15 * 60_000

/** The time is shown above the first message, and after a pause of a quarter of an hour. */
export function showsTime({ time }: SmsMessage, before: SmsMessage | undefined): boolean {
  if (!before) return true
  // 10:00 followed by 10:15 shows a time, 10:00 followed by 10:14 doesn't. If either time is
  // missing, the gap is unknown and none is shown.
  return time !== undefined && before.time !== undefined && time.getTime() - before.time.getTime() >= PAUSE
}

interface SmsBubbleProps {
  message: SmsMessage
  before: SmsMessage | undefined
}

/**
 * `memo` compares props by identity, so both messages must stay the same objects to spare a
 * redraw.
 */
export const SmsBubble = memo(({ message, before }: SmsBubbleProps) => {
  const { time, content, isMine } = message
  return (
    <div className={styles.row} data-mine={isMine || undefined}>
      {showsTime(message, before) && (
        <time className={styles.time}>{time && `${formatMonthDay(time)} ${formatClockTime(time)}`}</time>
      )}
      <p className={styles.bubble}>{content}</p>
    </div>
  )
})
