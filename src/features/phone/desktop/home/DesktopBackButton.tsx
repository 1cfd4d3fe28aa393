import { router } from '@/core/router'
import styles from './DesktopBackButton.module.css'

/** In the corner of the phone's own apps: back to its desktop, or to the page that `to` names. */
export const DesktopBackButton = ({ to = '桌面' }: { to?: string }) => (
  <button type="button" className={styles.back} aria-label={`返回${to}`} onClick={() => void router.back()}>
    <svg viewBox="0 0 12 21" width="12" height="21" aria-hidden="true">
      <path d="M10 1.5l-8 9 8 9" />
    </svg>
    {to}
  </button>
)
