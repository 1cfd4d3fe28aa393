import styles from './TypingDots.module.css'

/** Three dots that pulse one after the other while a character of a story is writing. */
export const TypingDots = () => (
  <span className={styles.dots} aria-hidden="true">
    <i />
    <i />
    <i />
  </span>
)
