import { useReducedMotion } from '@/ui/motion'
import styles from './TimeMailBackdrop.module.css'

/** How far the stars are shifted, as a phase from 0 to 1. */
const FLIGHT = 0.35

/** Small stars at fixed places. `x` and `y` are percentages of the page, `drift` is in pixels. */
const SPARKLES = Array.from({ length: 14 }, (_, place) => {
  const turn = 1.83 * place
  return {
    place,
    x: (Math.sin(turn) / 2 + 0.5) * 100,
    y: (Math.cos(0.7 * turn) / 2 + 0.5) * 100,
    drift: 7 * Math.sin(2 * Math.PI * FLIGHT + turn),
    size: place % 2 ? 1.1 : 1.7,
  }
})

/** Two faint curves, some stars and a small envelope. */
export function TimeMailBackdrop() {
  const isStill = useReducedMotion()
  return (
    <svg className={styles.backdrop} width="100%" height="100%" aria-hidden="true">
      <svg viewBox="0 0 100 100" width="100%" height="100%" preserveAspectRatio="none" aria-hidden="true">
        <path className={styles.upper} d="M-5 20C28 6 58 34 108 16" />
        <path className={styles.lower} d="M5 82C30 68 72 94 108 72" />
      </svg>
      {SPARKLES.map(({ place, x, y, drift, size }) => (
        <svg key={place} x={`${x}%`} y={`${y}%`} overflow="visible" aria-hidden="true">
          <path
            className={styles.sparkle}
            transform={`translate(0 ${drift}) scale(${size})`}
            d="M0-2 1-1 2 0 1 1 0 2-1 1-2 0-1-1Z"
          />
        </svg>
      ))}
      {!isStill && (
        <svg x="26%" y="20%" overflow="visible" aria-hidden="true">
          <g transform="translate(0 -20) rotate(-4)">
            <rect className={styles.envelope} x="-13" y="-8" width="26" height="16" rx="2" />
            <path className={styles.lower} d="M-13-8 0 2 13-8" />
          </g>
        </svg>
      )}
    </svg>
  )
}
