import styles from './EqualizerBars.module.css'

const PERIODS = { small: [320, 260, 400, 280], large: [623, 447, 689, 538] }

/** Four bars that bounce while a sound is played. Large ones are calmer, and as wide as the mark of a chosen row. */
export const EqualizerBars = ({ size = 'small' }: { size?: keyof typeof PERIODS }) => (
  <span className={styles.equalizer} data-size={size} aria-hidden="true">
    {PERIODS[size].map((period, bar) => (
      <i key={period} style={{ animationDuration: `${period}ms`, animationDelay: `${-bar * 0.25 * period}ms` }} />
    ))}
  </span>
)
