import { router } from '@/core/router'
import { PolylineIconPainter } from '@/ui/decorations/lineIcons'
import styles from './DesktopBackButton.module.css'

const CHEVRON = [
  [10, 1.5],
  [2, 10.5],
  [10, 19.5],
] as const

/** For the apps of the simulated phone. `to` is the name of the page below, if that isn't the desktop. */
export const DesktopBackButton = ({ to = '桌面' }: { to?: string }) => (
  <button type="button" className={styles.back} aria-label={`返回${to}`} onClick={() => void router.back()}>
    <PolylineIconPainter designSize={[12, 21]} points={CHEVRON} strokeWidth={2.6} width={12} height={21} />
    {to}
  </button>
)
