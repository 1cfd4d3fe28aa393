import styles from './EqualizerBars.module.css'

const PERIODS = [320, 260, 400, 280]

/** Four bars that bounce while a sound is played. */
export function EqualizerBars({ color }: { color?: string }) {
  return (
    <span className={styles.equalizer} style={{ color }} aria-hidden="true">
      {PERIODS.map((period, bar) => (
        <i key={period} style={{ animationDuration: `${period}ms`, animationDelay: `${-bar * 0.25 * period}ms` }} />
      ))}
    </span>
  )
}
