/*
 * Draws the daily check-in: the current streak, a strip of streak days with their rewards, the
 * calendar of a month, and the button. All of it is derived from the energy overview passed in,
 * and the check-in itself is left to the caller. Once the overview says that today is claimed, the
 * button becomes a label without a tap action.
 */
import { chinaDate } from '@/core/chinaTime'
import { serviceTime } from '@/core/signing'
import type { EnergyOverview } from '@/shared/energy'
import { Icon } from '@/ui/Icon'
import styles from './CheckInCard.module.css'
import { monthShape, streakDays } from './checkInDays'
import { EnergyActionButton, SectionCard, SectionTitle } from './controls'

interface CheckInCardProps {
  overview: EnergyOverview
  checkingIn: boolean
  onCheckIn: () => void
}

export function CheckInCard({ overview, checkingIn, onCheckIn }: CheckInCardProps) {
  // `nextReward` is what the next check-in brings: today's before the user checks in, tomorrow's
  // afterwards. The button and the hint use it accordingly.
  const { currentStreak, nextReward, hasClaimedToday } = overview
  return (
    <SectionCard>
      <header className={styles.header}>
        <SectionTitle icon="event_available" title="连续签到" />
        <span className={styles.streak}>
          <Icon name="local_fire_department" size={16} />
          连续 {currentStreak} 天
        </span>
      </header>
      <CheckInWeekStrip overview={overview} />
      <CheckInCalendar overview={overview} />
      {hasClaimedToday ? (
        <EnergyActionButton label="今日已签到" icon="check" color="var(--mint)" />
      ) : (
        <EnergyActionButton
          label={checkingIn ? '正在签到' : `签到领 ${nextReward} 能量`}
          icon="bolt"
          color="#2fae86"
          busy={checkingIn}
          onTap={onCheckIn}
        />
      )}
      <p className={styles.hint}>{hasClaimedToday ? `明日可领取 ${nextReward} 能量` : '中断后从 30 能量重新开始'}</p>
    </SectionCard>
  )
}

const CheckInWeekStrip = ({ overview }: { overview: EnergyOverview }) => (
  <ol className={styles.week}>
    {streakDays(overview).map(({ day, reward, state }) => (
      <li key={day} data-state={state}>
        {state === 'done' ? <Icon name="check" size={18} label={`第 ${day} 天已签到`} /> : <b>D{day}</b>}
        <small>{state === 'done' ? `+${reward}` : reward}</small>
      </li>
    ))}
  </ol>
)

function CheckInCalendar({ overview }: { overview: EnergyOverview }) {
  const { calendarYear: year, signedDays } = overview
  // Keeps the month between 1 and 12, so 0 is drawn as January and 13 as December.
  const month = Math.min(12, Math.max(1, overview.calendarMonth))
  // `lead` is the number of empty cells before day 1 in a week that begins on Monday. With 2, day
  // 1 starts in column 3, under Wednesday, and the other days follow in the grid's own flow.
  const { lead, days } = monthShape(year, month)
  // Today is taken from the service's time and the date in China, not from the device's time zone.
  // '2026-03-01' gives 2026, 3 and 1.
  const [thisYear, thisMonth, date] = chinaDate(serviceTime()).split('-').map(Number)
  // 0 matches no day, so nothing is marked as today when the calendar shows another month.
  const today = thisYear === year && thisMonth === month ? date : 0
  return (
    <div>
      <header className={styles.month}>
        <strong>
          {year} 年 {month} 月
        </strong>
        <small>本月 {signedDays.size} 天</small>
      </header>
      <div className={styles.days}>
        {['一', '二', '三', '四', '五', '六', '日'].map((name) => (
          <span key={name} className={styles.weekday}>
            {name}
          </span>
        ))}
        {Array.from({ length: days }, (_, index) => index + 1).map((day) => (
          <span
            key={day}
            className={styles.day}
            style={day === 1 ? { gridColumnStart: lead + 1 } : undefined}
            data-state={signedDays.has(day) ? 'signed' : day === today ? 'today' : undefined}
          >
            {signedDays.has(day) ? <Icon name="check" size={16} label={`${day} 日已签到`} /> : day}
          </span>
        ))}
      </div>
    </div>
  )
}
