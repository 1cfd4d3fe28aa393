import { type ReactNode, type UIEvent, useEffect, useLayoutEffect, useRef } from 'react'
import styles from './FeedPager.module.css'
import { followWheel } from './followWheel'

interface FeedPagerProps {
  index: number
  /** which page stands at that place; none after the last one */
  pageKey: string | undefined
  onPageChanged: (index: number) => void
  /** one element for each page, each as high as the pager */
  children: ReactNode
}

/** Pages below each other, one for each swipe. The browser itself moves them, so nothing here can make them stutter. */
export function FeedPager({ index, pageKey, onPageChanged, children }: FeedPagerProps) {
  const strip = useRef<HTMLDivElement>(null)
  /** What the strip shows, which may be ahead of `index` while a finger moves it. */
  const shown = useRef(0)
  const last = useRef({ index, pageKey })

  useLayoutEffect(() => {
    const element = strip.current
    const isOtherPage = last.current.index === index && last.current.pageKey !== pageKey
    last.current = { index, pageKey }
    if (!element || (shown.current === index && !isOtherPage)) return
    shown.current = index
    // while it snaps, the browser would follow the page that stood here before to its new place
    element.style.scrollSnapType = 'none'
    element.scrollTop = index * element.clientHeight
    element.style.removeProperty('scroll-snap-type')
  }, [index, pageKey])

  useEffect(() => {
    const element = strip.current
    if (!element) return
    return followWheel(element, (direction) =>
      element.scrollTo({ top: (shown.current + direction) * element.clientHeight, behavior: 'smooth' }),
    )
  }, [])

  // a tab that has just gone to sleep may still hear of the last step, without its ref
  const followScroll = ({ currentTarget: { scrollTop, clientHeight } }: UIEvent) => {
    const place = Math.round(scrollTop / clientHeight)
    if (clientHeight === 0 || place === shown.current) return
    shown.current = place
    onPageChanged(place)
  }
  return (
    <div ref={strip} className={styles.strip} tabIndex={-1} onScroll={followScroll} data-testid="feed-pager">
      {children}
    </div>
  )
}
