import styles from './WritingDots.module.css'

/** Shows that somebody is writing. */
export const WritingDots = () => (
  <span className={styles.dots} aria-hidden>
    <i />
    <i />
    <i />
  </span>
)
