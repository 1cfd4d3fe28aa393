import { router } from '@/core/router'
import styles from './DesktopBackButton.module.css'

/** In the corner of the phone's own apps: back to its desktop. */
export const DesktopBackButton = () => (
  <button type="button" className={styles.back} aria-label="返回桌面" onClick={() => void router.back()}>
    <svg viewBox="0 0 12 21" width="12" height="21" aria-hidden="true">
      <path d="M10 1.5l-8 9 8 9" />
    </svg>
    桌面
  </button>
)
