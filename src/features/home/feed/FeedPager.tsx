import { type ReactNode, useEffect, useLayoutEffect, useRef } from 'react'
import styles from './FeedPager.module.css'
import { followWheel } from './followWheel'

interface FeedPagerProps {
  index: number
  /** identifies the page at `index`; undefined after the last card */
  pageKey: string | undefined
  onPageChanged: (index: number) => void
  /** one element for each page, each as high as the pager */
  children: ReactNode
}

/** A page is the current one if at least this part of it is visible. */
const MIDDLE = 0.5

/**
 * A vertical list of pages that moves by one page with each swipe. The browser does the scrolling, so scripts can't
 * make it stutter.
 */
export function FeedPager({ index, pageKey, onPageChanged, children }: FeedPagerProps) {
  const strip = useRef<HTMLDivElement>(null)
  /** The page on the screen. During a swipe, it changes before `index` does. */
  const shown = useRef(0)
  const last = useRef({ index, pageKey })

  useLayoutEffect(() => {
    const element = strip.current
    const isOtherPage = last.current.index === index && last.current.pageKey !== pageKey
    last.current = { index, pageKey }
    if (!element || (shown.current === index && !isOtherPage)) return
    shown.current = index
    // with scroll snapping, the browser would follow the previous page to its new position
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

  // Reading the scroll position during a swipe would cause a layout in every frame, so an observer finds the current
  // page. It is created again after each rendering, because pages may have been added or removed.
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
