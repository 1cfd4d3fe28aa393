/*
 * Draws an envelope with a letter rising from it, using plain elements and one SVG, and leaves
 * size, position and movement to the stylesheet through two custom properties and a data
 * attribute.
 */
import type { CSSProperties } from 'react'
import styles from './TimeMailEnvelopeArt.module.css'

interface TimeMailEnvelopeArtProps {
  size: number
  /** how far the letter is out of the envelope, from 0 to 1 */
  progress: number
  /** moves the letter to `progress` when the picture appears */
  opens?: boolean
  className?: string
}

export function TimeMailEnvelopeArt({ size, progress, opens, className }: TimeMailEnvelopeArtProps) {
  // Clamps before easing, so the result stays between 0 and 1. The cubic curve moves fast at first
  // and slows near the end: 0.58 becomes 1 - 0.42 ** 3, about 0.93.
  const risen = 1 - (1 - Math.min(1, Math.max(0, progress))) ** 3
  return (
    <span
      className={`${styles.art} ${className ?? ''}`}
      data-opens={opens || undefined}
      style={{ '--edge': `${size}px`, '--risen': risen } as CSSProperties}
      aria-hidden="true"
    >
      <i className={styles.inside} />
      <span className={styles.letter}>
        <i />
        <i />
        <i />
      </span>
      <svg className={styles.pocket} viewBox="0 0 88 56" aria-hidden="true">
        <path d="M0 4Q0 0 4 2L44 30 84 2Q88 0 88 4V49Q88 56 81 56H7Q0 56 0 49Z" />
        <path className={styles.folds} d="M3 53 35 25M85 53 53 25" />
      </svg>
      <b className={styles.seal}>S</b>
    </span>
  )
}
