/*
 * Shows the rows of a report as plain text and is the fallback when no special view fits. It
 * relies only on the general fields of a row, and empty ones mostly take up no element.
 */
import { readMapList } from '@/core/fields'
import { type JsonObject, readText } from '@/core/json'
import styles from './PlainRows.module.css'
import { NoteBox } from './pieces'

const TONES = ['warn', 'good'] as const

/** For all types of reports without their own view. */
export function PlainRows({ payload }: { payload: JsonObject }) {
  const rows = readMapList(payload.rows)
  if (rows.length === 0) return <p className={styles.nothing}>这一项没有记录</p>
  return (
    <ul className={styles.list}>
      {rows.map((row, index) => {
        // The names on the left and the keys on the right are matched by position, so both lists
        // have to change together.
        const [title, subtitle, trailing, time, note] = ['title', 'subtitle', 'trailing', 'time', 'note'].map((key) =>
          readText(row[key]),
        )
        // An unknown or missing tone gives undefined, which leaves out the attribute. "good" only
        // affects the row, while "warn" also marks the note.
        const tone = TONES.find((known) => known === readText(row.tone))
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: a report never changes, and its rows have no ids
          <li key={index} className={styles.row} data-tone={tone}>
            <div className={styles.line}>
              <div className={styles.start}>
                <strong>{title}</strong>
                {subtitle && <p>{subtitle}</p>}
              </div>
              <div className={styles.end}>
                {trailing && <strong>{trailing}</strong>}
                {time && <p>{time}</p>}
              </div>
            </div>
            <NoteBox note={note ?? ''} isWarning={tone === 'warn'} />
          </li>
        )
      })}
    </ul>
  )
}
