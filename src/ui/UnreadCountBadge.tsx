import type { CSSProperties } from 'react'
import styles from './UnreadCountBadge.module.css'

interface UnreadCountBadgeProps {
  /** nothing is shown for 0 */
  count: number
  height?: number
  /** sets it off from what it lies on */
  border?: CSSProperties['color']
}

/** How many are unread: "3", "99+". */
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
