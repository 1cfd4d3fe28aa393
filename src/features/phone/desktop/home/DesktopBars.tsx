/*
 * Provides the two pills for the top of the desktop: one leaves the phone through the router, the
 * other offers reset and done while icons are rearranged. The edit bar holds no state and hands
 * both taps to its parent.
 */
import { router } from '@/core/router'
import { haptic } from '@/platform/phone'
import { Icon } from '@/ui/Icon'
import glass from '../wallpaper/glass.module.css'
import styles from './DesktopBars.module.css'

/**
 * Wraps an action into a click handler that gives the touch feedback first. The action is called
 * without the click event.
 */
const withTouch = (action: () => void) => () => {
  haptic('selection')
  action()
}

/**
 * Goes back through the router, so guards on that path have their say.
 */
export const PhoneExitPill = () => (
  <button
    type="button"
    className={`${glass.glass} ${glass.pill} ${styles.exit}`}
    title="退出微聊"
    onClick={() => void router.back()}
  >
    <svg viewBox="0 0 14 14" width="13" height="13" aria-hidden="true">
      <path d="M5.5 2H3.2A1.2 1.2 0 0 0 2 3.2v7.600A1.2 1.2 0 0 0 3.2 12h2.300M5.800 7H12M9.5 4.300 12.200 7 9.5 9.700" />
    </svg>
    退出
  </button>
)

interface DesktopEditBarProps {
  onReset: () => void
  onDone: () => void
}

/** Shown at the top while the user rearranges the icons. */
export const DesktopEditBar = ({ onReset, onDone }: DesktopEditBarProps) => (
  <div className={`${glass.glass} ${glass.pill} ${styles.edit}`}>
    <Icon name="open_with" size={15} />
    <span className={styles.hint}>拖动图标调整位置</span>
    <button type="button" onClick={withTouch(onReset)}>
      恢复默认
    </button>
    <button type="button" className={styles.done} onClick={withTouch(onDone)}>
      完成
    </button>
  </div>
)
