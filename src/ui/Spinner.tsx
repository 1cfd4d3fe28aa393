import styles from './Spinner.module.css'

export interface SpinnerProps {
  size?: number
  color?: string
  /** the progress, 0 to 1; without it the ring turns */
  value?: number
  label?: string
}

/** A progress ring. */
export function Spinner({ size = 28, color = 'var(--accent)', value, label = '加载中' }: SpinnerProps) {
  const width = size < 24 ? 2.5 : 3
  const radius = 12 - (width * 12) / size
  const round = 2 * Math.PI * radius
  const part = value === undefined ? 0.28 : Math.min(1, Math.max(0, value))
  return (
    <svg
      className={value === undefined ? styles.turning : styles.still}
      style={{ color }}
      width={size}
      height={size}
      viewBox="0 0 24 24"
      role="progressbar"
      aria-label={label}
      aria-valuenow={value === undefined ? undefined : Math.round(part * 100)}
    >
      <circle className={styles.track} cx="12" cy="12" r={radius} strokeWidth={(width * 24) / size} />
      <circle
        className={styles.arc}
        cx="12"
        cy="12"
        r={radius}
        strokeWidth={(width * 24) / size}
        strokeDasharray={`${part * round} ${round}`}
      />
    </svg>
  )
}
