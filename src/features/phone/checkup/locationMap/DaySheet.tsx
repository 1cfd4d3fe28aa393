import { type Ref, useImperativeHandle, useLayoutEffect, useRef } from 'react'
import styles from './DaySheet.module.css'
import type { Day, DayStop } from './day'

const Stop = ({ name, time, note }: DayStop) => (
  <li className={styles.stop}>
    <div className={styles.line}>
      <strong>{name}</strong>
      <time>{time}</time>
    </div>
    {note && <p>{note}</p>}
  </li>
)

export interface DaySheetHandle {
  /** Moves the sheet back to where it was at first, if the user has pulled it up. */
  uncoverMap(): void
}

/**
 * Covers the lower third of the map. The user can pull it up, which is normal scrolling. Touches outside of the sheet
 * reach the map.
 */
export function DaySheet({ day, ref }: { day: Day; ref: Ref<DaySheetHandle> }) {
  const scroller = useRef<HTMLDivElement>(null)
  const rest = useRef<HTMLDivElement>(null)
  useImperativeHandle(ref, () => ({
    uncoverMap() {
      const top = rest.current?.offsetHeight ?? 0
      if (scroller.current && scroller.current.scrollTop > top) scroller.current.scrollTo({ top, behavior: 'smooth' })
    },
  }))
  useLayoutEffect(() => {
    if (scroller.current && rest.current) scroller.current.scrollTop = rest.current.offsetHeight
  }, [])
  return (
    <div ref={scroller} className={styles.scroller}>
      <div ref={rest} className={styles.low} />
      <div className={styles.middle} />
      <section className={styles.sheet}>
        <i className={styles.handle} />
        <header className={styles.head}>
          <div>
            <h2>{day.place}</h2>
            {day.detail && <p>{day.detail}</p>}
          </div>
          <span className={styles.updated}>{day.updatedAt}</span>
        </header>
        <h3 className={styles.heading}>今日轨迹</h3>
        <ol>
          {day.stops.map((stop, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a report never changes, and its rows have no ids
            <Stop key={index} {...stop} />
          ))}
        </ol>
      </section>
    </div>
  )
}
