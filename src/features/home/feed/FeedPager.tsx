import { type ReactNode, useEffect, useLayoutEffect, useRef } from 'react'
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

/** The part of a page that must be seen for it to be the one that is looked at. */
const MIDDLE = 0.5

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

  // To ask in each step of a swipe how far it has come would lay out the page each time: the browser tells it here. It is
  // told anew after each drawing, as pages come and go.
  useEffect(() => {
    const element = strip.current
    if (!element) return
    const follow = (entries: IntersectionObserverEntry[]) => {
      const page = entries.findLast(({ intersectionRatio }) => intersectionRatio >= MIDDLE)
      const place = page ? [...element.children].indexOf(page.target) : -1
      if (place < 0 || place === shown.current) return
      shown.current = place
      onPageChanged(place)
    }
    const observer = new IntersectionObserver(follow, { root: element, threshold: MIDDLE })
    for (const page of element.children) observer.observe(page)
    return () => observer.disconnect()
  })

  return (
    <div ref={strip} className={styles.strip} tabIndex={-1} data-testid="feed-pager">
      {children}
    </div>
  )
}
