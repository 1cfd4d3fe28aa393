import styles from './ProgressLine.module.css'

export interface ProgressLineProps {
  label: string
  /** the full width when left out */
  width?: number
  height?: number
  color?: string
}

/** A thin line with a moving segment, for work of unknown length. */
export const ProgressLine = ({ label, width, height = 2, color }: ProgressLineProps) => (
  <span className={styles.line} style={{ width, height, color }} role="progressbar" aria-label={label} />
)
