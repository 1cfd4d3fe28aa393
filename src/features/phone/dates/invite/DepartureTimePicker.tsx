/*
 * Lets the user choose between leaving now and a booked time, and for the latter a day and a slot.
 * It keeps no state: the choice comes in through the props and each tap goes out through a
 * callback, so the buttons only change once the parent passes new values.
 */
import { Icon, type IconName } from '@/ui/Icon'
import styles from './DepartureTimePicker.module.css'
import { type Booking, dayAhead, isSlotGone, SLOTS } from './invitation'

interface DepartureTimePickerProps {
  isBooked: boolean
  canBook: boolean
  booking: Booking
  onBooked: (isBooked: boolean) => void
  onBooking: (booking: Booking) => void
}

const DAYS_AHEAD = [0, 1, 2, 3, 4, 5, 6]
const WEEKDAYS = ['周日', '周一', '周二', '周三', '周四', '周五', '周六']

/**
 * Returns the name and the date, such as 周六 and 1/31 for 31 January 2026, or 今天 if that is today.
 * The comparison is exact, so the day has to be a value from dayAhead.
 */
const nameDay = (day: number) => {
  const date = new Date(day)
  return [day === dayAhead(0) ? '今天' : WEEKDAYS[date.getDay()], `${date.getMonth() + 1}/${date.getDate()}`]
}

export function DepartureTimePicker({ isBooked, canBook, booking, onBooked, onBooking }: DepartureTimePickerProps) {
  // Both buttons show the parent's choice. Leaving now is always possible, while booking depends
  // on canBook.
  const mode = (value: boolean, icon: IconName, label: string, isOpen = true) => (
    <button
      type="button"
      className={styles.mode}
      aria-pressed={isBooked === value}
      disabled={!isOpen}
      onClick={() => onBooked(value)}
    >
      <Icon name={icon} size={17} />
      {label}
    </button>
  )
  return (
    <div className={styles.picker}>
      <div className={styles.modes}>
        {mode(false, 'directions_walk', '现在出发')}
        {mode(true, 'event', '预约时间', canBook)}
      </div>
      {isBooked && (
        <>
          <div className={styles.days}>
            {DAYS_AHEAD.map((days) => {
              // Worked out at each render, so after midnight the next render moves the row on by a
              // day.
              const day = dayAhead(days)
              const [name, date] = nameDay(day)
              return (
                <button
                  key={day}
                  type="button"
                  className={styles.day}
                  aria-pressed={day === booking.day}
                  onClick={() => onBooking({ ...booking, day })}
                >
                  {name}
                  <small>{date}</small>
                </button>
              )
            })}
          </div>
          <div className={styles.slots}>
            {SLOTS.map(({ label }, slot) => (
              <button
                key={label}
                type="button"
                className={styles.slot}
                aria-pressed={slot === booking.slot}
                disabled={isSlotGone({ day: booking.day, slot })}
                onClick={() => onBooking({ ...booking, slot })}
              >
                {label}
              </button>
            ))}
          </div>
        </>
      )}
      {!isBooked && !canBook && <p className={styles.hint}>预约能力将在服务更新后开放</p>}
    </div>
  )
}
