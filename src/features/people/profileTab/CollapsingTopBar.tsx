import { type ReactNode, type RefObject, useLayoutEffect, useRef } from 'react'
import styles from './CollapsingTopBar.module.css'
import { fadeAmount } from './fadeAmount'

const BAR = 56
const TITLE_LATER = 44

interface CollapsingTopBarProps {
  scroller: RefObject<HTMLDivElement | null>
  title: string
  /** buttons that are always visible */
  children: ReactNode
}

/** Lies over the header picture. The bar's background and then its title fade in as the picture scrolls away. */
export function CollapsingTopBar({ scroller, title, children }: CollapsingTopBarProps) {
  const bar = useRef<HTMLElement>(null)
  useLayoutEffect(() => {
    const element = scroller.current
    if (!element) return
    // Changes the style directly, so that scrolling doesn't render the page again.
    const follow = () => {
      if (!bar.current) return
      const covered = (element.clientWidth * 9) / 16 - bar.current.offsetHeight
      const { style } = bar.current
      const groundShown = fadeAmount(covered, element.scrollTop)
      style.setProperty('--ground-shown', String(groundShown))
      // once the bar covers something, taps must not go through it
      style.pointerEvents = groundShown > 0 ? 'auto' : ''
      style.setProperty('--title-shown', String(fadeAmount(covered + TITLE_LATER, element.scrollTop)))
    }
    element.addEventListener('scroll', follow, { passive: true })
    return () => element.removeEventListener('scroll', follow)
  }, [scroller])
  return (
    <header ref={bar} className={styles.bar} style={{ height: `calc(var(--safe-top) + ${BAR}px)` }}>
      <h1 className={styles.title}>{title}</h1>
      <div className={styles.actions}>{children}</div>
    </header>
  )
}
