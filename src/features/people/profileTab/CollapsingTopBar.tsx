import { type ReactNode, type RefObject, useLayoutEffect, useRef } from 'react'
import styles from './CollapsingTopBar.module.css'
import { fadeAmount } from './fadeAmount'

const BAR = 56
const TITLE_LATER = 44

interface CollapsingTopBarProps {
  scroller: RefObject<HTMLDivElement | null>
  title: string
  /** buttons that are always there */
  children: ReactNode
}

/** Lies over the header picture; its ground and then its title come as the picture scrolls away. */
export function CollapsingTopBar({ scroller, title, children }: CollapsingTopBarProps) {
  const bar = useRef<HTMLElement>(null)
  useLayoutEffect(() => {
    const element = scroller.current
    if (!element) return
    // Written straight to the style: scrolling must not draw the page anew.
    const follow = () => {
      if (!bar.current) return
      const covered = (element.clientWidth * 9) / 16 - bar.current.offsetHeight
      const { style } = bar.current
      const groundShown = fadeAmount(covered, element.scrollTop)
      style.setProperty('--ground-shown', String(groundShown))
      // what can't be seen under the bar must not be tapped through it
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
