import styles from './WritingDots.module.css'

/** Somebody in the messenger is writing. */
export const WritingDots = () => (
  <span className={styles.dots} aria-hidden>
    <i />
    <i />
    <i />
  </span>
)
