import type { CSSProperties } from 'react'
import styles from './UnreadCountBadge.module.css'

interface UnreadCountBadgeProps {
  /** nothing is shown for 0 */
  count: number
  height?: number
  /** a border that separates it from what is below */
  border?: CSSProperties['color']
}

/** The number of unread items: "3", "99+". */
export const UnreadCountBadge = ({ count, height = 18, border }: UnreadCountBadgeProps) =>
  count > 0 && (
    <span
      className={styles.badge}
      style={{ height, minWidth: height, border: border && `1.5px solid ${border}` }}
      role="img"
      aria-label={`${count} 条未读`}
    >
      {count > 99 ? '99+' : count}
    </span>
  )
