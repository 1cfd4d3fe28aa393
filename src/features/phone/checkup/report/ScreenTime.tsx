/*
 * Shows today's total screen time with a decorative week chart, then the most used apps.
 * ScreenTime reads the payload and hands the longest duration to every AppRow, so that all bars
 * share one scale. Rows keep the order of the payload.
 */
import { readMapList } from '@/core/fields'
import { type JsonObject, readInt, readText } from '@/core/json'
import { joinParts, letterOf, ReportSection, tintOf } from './pieces'
import styles from './ScreenTime.module.css'

/** An invented week, because reports only contain today. */
const WEEK = [
  ['一', 0.72],
  ['二', 0.65],
  ['三', 0.8],
  ['四', 0.58],
  ['五', 0.9],
  ['六', 1],
  ['日', 0.85],
] as const

/**
 * Hidden from screen readers, because its heights don't come from the report. 0.72 becomes a bar
 * of 72%, and the bar of '日' is marked as today.
 */
const WeekChart = () => (
  <div className={styles.week} aria-hidden="true">
    {WEEK.map(([day, height]) => (
      <span key={day}>
        <i className={styles.bar} data-today={day === '日' || undefined} style={{ height: `${height * 100}%` }} />
        {day}
      </span>
    ))}
  </div>
)

export const describeMinutes = (minutes: number): string =>
  minutes < 60 ? `${minutes} 分钟` : `${Math.floor(minutes / 60)}小时${minutes % 60}分`

const readApp = (fields: JsonObject) => ({
  name: readText(fields.name),
  minutes: readInt(fields.minutes),
  detail: readText(fields.detail),
  lastUsed: readText(fields.lastUsed),
})

const AppRow = ({ app, longest }: { app: ReturnType<typeof readApp>; longest: number }) => {
  const { name, minutes, detail, lastUsed } = app
  const tint = tintOf(name)
  // The longest app fills the track. The lower bound keeps a sliver visible: 3 of 300 minutes
  // would be 1%, but is drawn as 2%.
  const share = Math.min(1, Math.max(0.02, minutes / longest))
  // An empty `lastUsed` stays empty instead of becoming a label without a time, so joinParts drops
  // it.
  const more = joinParts(lastUsed && `最后使用 ${lastUsed}`, detail)
  return (
    <li className={styles.app}>
      <span className={styles.badge} style={{ background: tint }} aria-hidden="true">
        {letterOf(name)}
      </span>
      <div className={styles.words}>
        <p className={styles.line}>
          <strong>{name}</strong>
          <span>{describeMinutes(minutes)}</span>
        </p>
        <div className={styles.track}>
          <i style={{ width: `${share * 100}%`, background: tint }} />
        </div>
        {more && <p className={styles.more}>{more}</p>}
      </div>
    </li>
  )
}

export function ScreenTime({ payload }: { payload: JsonObject }) {
  const apps = readMapList(payload.apps).map(readApp)
  const total = Math.max(1, readInt(payload.screenTimeMinutes))
  // The 1 covers an empty list, for which Math.max would return -Infinity, and a list of zeros,
  // where the share would be 0 / 0.
  const longest = Math.max(1, ...apps.map(({ minutes }) => minutes))
  return (
    <ReportSection>
      <section className={styles.card}>
        <h2 className={styles.caption}>今日屏幕使用时间</h2>
        <p className={styles.total}>
          {Math.floor(total / 60)} 小时 {total % 60} 分钟
        </p>
        <WeekChart />
      </section>
      <section className={styles.card}>
        <h2 className={styles.heading}>最常使用</h2>
        <ul>
          {apps.map((app, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a report never changes, and its rows have no ids
            <AppRow key={index} app={app} longest={longest} />
          ))}
        </ul>
      </section>
    </ReportSection>
  )
}
