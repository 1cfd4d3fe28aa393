import { router } from '@/core/router'
import { PolylineIconPainter } from '@/ui/decorations/lineIcons'
import styles from './DesktopBackButton.module.css'

const CHEVRON = [
  [10, 1.5],
  [2, 10.5],
  [10, 19.5],
] as const

/** In the corner of the phone's own apps: back to its desktop, or to the page that `to` names. */
export const DesktopBackButton = ({ to = '桌面' }: { to?: string }) => (
  <button type="button" className={styles.back} aria-label={`返回${to}`} onClick={() => void router.back()}>
    <PolylineIconPainter designSize={[12, 21]} points={CHEVRON} strokeWidth={2.6} width={12} height={21} />
    {to}
  </button>
)
