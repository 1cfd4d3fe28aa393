import type { CSSProperties } from 'react'
import styles from './backdrops.module.css'

// A backdrop covers the positioned element that contains it: put it first, and positioned content after it.

export const DarkBackdropPainter = () => <div className={`${styles.backdrop} ${styles.dark}`} />

/** Blue-black, with a violet glow above the middle. */
export const LaunchBackdropPainter = () => <div className={`${styles.backdrop} ${styles.launch}`} />

interface WarmGlowProps {
  /** the progress of its appearing, 0 to 1 */
  revealProgress: number
  /** strength of the warm light, 0 to 1 */
  glowStrength: number
  /** where the light sits, such as "50% 40%" */
  lightCentre: string
}

/** Only opacities are animated, so nothing has to be painted again. */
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
