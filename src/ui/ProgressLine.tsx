import styles from './ProgressLine.module.css'

export interface ProgressLineProps {
  label: string
  /** as wide as its room unless given */
  width?: number
  height?: number
  color?: string
}

/** Something is under way, and nobody knows how far it is: a thin line through which a piece of itself passes. */
export const ProgressLine = ({ label, width, height = 2, color }: ProgressLineProps) => (
  <span className={styles.line} style={{ width, height, color }} role="progressbar" aria-label={label} />
)
