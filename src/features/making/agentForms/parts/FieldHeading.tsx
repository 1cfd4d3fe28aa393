/*
 * Draws a heading with an optional star and hint, and repeats the title in data-part so the header
 * can be found by it.
 */
import styles from './parts.module.css'

interface FieldHeadingProps {
  title: string
  required?: boolean
  hint?: string
}

/** The heading of one or more fields. */
export const FieldHeading = ({ title, required, hint }: FieldHeadingProps) => (
  <header className={styles.heading} data-part={title}>
    <h2>
      {title}
      {required && <span className={styles.required}> *</span>}
    </h2>
    {hint && <span className={styles.hint}>{hint}</span>}
  </header>
)
