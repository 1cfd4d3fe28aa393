/*
 * Renders the date of a themed desktop, either as a card or, for the journal, as a line below the
 * time. The current time comes from a ticking or a still holder and is rounded down before it is
 * split into its parts.
 */
import { useHolder } from '@/core/holders'
import glass from '../wallpaper/glass.module.css'
import { clockTicks, stillClock } from './clockTicks'
import { startOfDay, twoDigits, weekdayOf } from './dates'
import styles from './PhoneDateTile.module.css'

/**
 * Drops seconds and milliseconds: 12:34:56 becomes 12:34:00.
 */
const startOfMinute = (time: Date) => Math.floor(time.getTime() / 60_000) * 60_000

interface PhoneDateTileProps {
  /** the journal theme also shows the time; other themes show the date on a card */
  isJournal: boolean
  isLive?: boolean
}

/** The date on the desktop of a theme. */
export function PhoneDateTile({ isJournal, isLive = true }: PhoneDateTileProps) {
  // Rounded to the smallest unit on display, so the value stays equal between ticks that would
  // change nothing visible.
  const now = new Date(useHolder(isLive ? clockTicks : stillClock, isJournal ? startOfMinute : startOfDay))
  const [month, day, weekday] = [now.getMonth() + 1, now.getDate(), weekdayOf(now)]
  if (isJournal)
    return (
      <div className={styles.journal}>
        <strong>
          {twoDigits(now.getHours())}:{twoDigits(now.getMinutes())}
        </strong>
        <span>{`${twoDigits(month)}月${twoDigits(day)}日  ${weekday}`}</span>
      </div>
    )
  return (
    <div className={styles.place}>
      <div className={`${glass.glass} ${styles.card}`}>
        <strong>
          {month}月{day}日
        </strong>
        <span>{weekday}</span>
      </div>
    </div>
  )
}
