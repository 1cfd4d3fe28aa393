import styles from './EqualizerBars.module.css'

const PERIODS = { small: [320, 260, 400, 280], large: [623, 447, 689, 538] }
const bars = [0, 1, 2, 3] as const

/** Four bars that bounce while a sound is played. */
export function EqualizerBars({ size = 'small', color }: { size?: 'small' | 'large'; color?: string }) {
  return (
    <span className={styles.equalizer} data-size={size} style={{ color }} aria-hidden="true">
      {bars.map((bar) => {
        const period = PERIODS[size][bar] ?? 400
        const delay = size === 'small' ? -bar * 0.25 * period : bar * 120
        return <i key={bar} style={{ animationDuration: `${period}ms`, animationDelay: `${delay}ms` }} />
      })}
    </span>
  )
}
