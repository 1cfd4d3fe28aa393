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
  /** Pulling down beyond the top runs it; the ring turns until it has ended, well or not. */
  onRefresh?: () => Promise<unknown>
  /** where the ring comes out, for pages whose top is covered by a bar */
  ringTop?: number
  scrollRef?: RefObject<HTMLDivElement | null>
  /** It scrolls from its end, where `scrollTop` is 0, and further up less than that. */
  fromEnd?: boolean
  /** keeps how far it was scrolled, for a part of a page that goes and comes back */
  place?: { top: number }
  className?: string
  /** what else the room is and answers to */
  area?: HTMLAttributes<HTMLDivElement>
  testId?: string
}

/** A scrolling room that can be refreshed by pulling. A `PagedList` inside loads its next pages by itself. */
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
    // One that was only asleep stands where it was, a new one at its top. To set or read its place then would lay out
    // everything at once.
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
        // whoever loads also words what went wrong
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
