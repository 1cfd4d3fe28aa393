import {
  type HTMLAttributes,
  type ReactNode,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { haptic } from '@/platform/phone'
import { Spinner } from '../Spinner'
import { followPull, PULL_TO_TRIGGER } from './followPull'
import styles from './ScrollArea.module.css'

export interface ScrollAreaProps {
  children: ReactNode
  /** Called when the user pulls down at the top. The spinner turns until the promise settles. */
  onRefresh?: () => Promise<unknown>
  /** the position of the spinner, for pages with a bar over their top */
  ringTop?: number
  scrollRef?: RefObject<HTMLDivElement | null>
  /** For lists that scroll from their end: there `scrollTop` is 0 at the end and negative above it. */
  fromEnd?: boolean
  /** stores the scroll position, for parts of a page that are removed and shown again */
  place?: { top: number }
  className?: string
  /** further attributes and handlers of the scrolling element */
  area?: HTMLAttributes<HTMLDivElement>
  testId?: string
}

/** A scrolling element with pull to refresh. A `PagedList` inside it loads further pages by itself. */
export function ScrollArea(props: ScrollAreaProps) {
  const { children, onRefresh, ringTop = 0, scrollRef, fromEnd, place, className, area, testId } = props
  const own = useRef<HTMLDivElement>(null)
  const scroller = scrollRef ?? own
  const placed = useRef<HTMLDivElement>(null)
  const ring = useRef<HTMLDivElement>(null)
  const [ready, setReady] = useState(0)
  const [isRefreshing, setRefreshing] = useState(false)
  const refresh = useRef(onRefresh)
  refresh.current = onRefresh
  const canRefresh = onRefresh !== undefined

  useLayoutEffect(() => {
    const element = scroller.current
    if (!element || !place) return
    // A hidden element keeps its position, and a new one is at its top. Reading or setting `scrollTop` when it isn't
    // needed would cause an extra layout.
    if (placed.current !== element && place.top > 0) element.scrollTop = place.top
    placed.current = element
    const follow = () => {
      place.top = element.scrollTop
    }
    element.addEventListener('scroll', follow, { passive: true })
    return () => element.removeEventListener('scroll', follow)
  }, [scroller, place])

  useEffect(() => {
    const element = scroller.current
    if (!element || !canRefresh || isRefreshing) return
    const moveRing = (way: number, isFollowing: boolean) => {
      if (!ring.current) return
      ring.current.style.transition = isFollowing ? 'none' : ''
      ring.current.style.transform = way > 0 ? `translateY(${way}px)` : ''
      ring.current.style.opacity = `${Math.min(1, way / 40)}`
    }
    return followPull(
      element,
      (way) => {
        moveRing(way, true)
        setReady(Math.min(1, way / PULL_TO_TRIGGER))
      },
      (refreshes) => {
        moveRing(refreshes ? PULL_TO_TRIGGER : 0, false)
        setReady(0)
        if (!refreshes) return
        haptic('light')
        setRefreshing(true)
        const end = () => {
          moveRing(0, false)
          setRefreshing(false)
        }
        // errors are reported by the function that loads
        void refresh.current?.().then(end, end)
      },
    )
  }, [scroller, canRefresh, isRefreshing])

  return (
    <div className={styles.frame}>
      <div
        {...area}
        ref={scroller}
        className={className ? `${styles.area} ${className}` : styles.area}
        data-from-end={fromEnd ? '' : undefined}
        data-testid={testId}
      >
        {children}
      </div>
      {canRefresh && (
        <div ref={ring} className={styles.ring} style={{ top: ringTop - 44 }} aria-hidden={!isRefreshing}>
          <Spinner size={22} value={isRefreshing ? undefined : ready * 0.8} label="正在刷新" />
        </div>
      )}
    </div>
  )
}
