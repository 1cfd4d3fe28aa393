import type { CSSProperties } from 'react'
import styles from './backdrops.module.css'

// Backdrops lie over the positioned box that they stand in: put one first, and positioned content after it.

export const DarkBackdropPainter = () => <div className={`${styles.backdrop} ${styles.dark}`} />

/** Blue-black, with a violet glow above the middle. */
export const LaunchBackdropPainter = () => <div className={`${styles.backdrop} ${styles.launch}`} />

interface WarmGlowProps {
  /** how far the backdrop has come in, 0 to 1 */
  revealProgress: number
  /** strength of the warm light, 0 to 1 */
  glowStrength: number
  /** where the light sits, such as "50% 40%" */
  lightCentre: string
}

/** Only opacities change from frame to frame, so nothing is painted anew while it comes in. */
export function WarmGlowBackdropPainter({ revealProgress, glowStrength, lightCentre }: WarmGlowProps) {
  return (
    <div className={`${styles.backdrop} ${styles.warmGlow}`} style={{ '--light-centre': lightCentre } as CSSProperties}>
      <div className={`${styles.layer} ${styles.dusk}`} style={{ opacity: revealProgress }} />
      <div
        className={`${styles.layer} ${styles.light}`}
        style={{ opacity: 0.08 * revealProgress + 0.22 * glowStrength }}
      />
      <div className={`${styles.layer} ${styles.vignette}`} />
    </div>
  )
}
