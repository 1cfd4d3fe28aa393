/*
 * Reads a report into a day and gives the map and the sheet their parts of it. These two don't
 * know each other, so the page holds a handle to each, and the locate button moves both.
 */
import { useMemo, useRef } from 'react'
import { router } from '@/core/router'
import { haptic } from '@/platform/phone'
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import type { CheckupReport } from '../records'
import type { CheckInMapHandle } from './CheckInMap'
import styles from './DayPage.module.css'
import { DaySheet, type DaySheetHandle } from './DaySheet'
import { readDay } from './day'
import { LocationMap } from './LocationMap'

/** The agent's day: its route on a map, and a sheet with all stops. */
export function DayPage({ report }: { report: CheckupReport }) {
  // readDay builds new objects on each call. The memo keeps the same day until the report changes.
  const day = useMemo(() => readDay(report), [report])
  // Stays null while the drawn town is shown, because only the real map gets this ref. The button
  // then just lowers the sheet.
  const map = useRef<CheckInMapHandle>(null)
  const sheet = useRef<DaySheetHandle>(null)
  const showAgent = () => {
    haptic()
    sheet.current?.uncoverMap()
    map.current?.showAgent()
  }
  return (
    <div className={styles.page}>
      <LocationMap track={day.track} ref={map} />
      {day.city && <span className={styles.city}>{day.city}</span>}
      <header className={styles.bar}>
        <Tappable className={styles.back} label="返回" onTap={() => void router.back()}>
          <Icon name="arrow_back_ios_new" size={18} />
        </Tappable>
        <div className={styles.place}>
          <Icon name="place" size={18} color="#2a9d78" />
          <h1>{day.place}</h1>
          <span>剧情模拟</span>
        </div>
      </header>
      <Tappable className={styles.locate} label="定位到角色" onTap={showAgent}>
        <Icon name="my_location" size={21} />
      </Tappable>
      <DaySheet day={day} ref={sheet} />
    </div>
  )
}
