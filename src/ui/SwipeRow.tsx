import { type MouseEvent, type ReactNode, useEffect, useRef, useState } from 'react'
import styles from './SwipeRow.module.css'

export interface SwipeAction {
  /** how far the row must be pulled, as a share of its width */
  threshold: number
  /** what becomes visible behind the row */
  behind: ReactNode
  /** called when the finger lets go; the row slides back at once */
  onSwipe: () => void
}

interface SwipeRowProps {
  /** for a pull from left to right */
  toRight?: SwipeAction
  /** for a pull from right to left */
  toLeft?: SwipeAction
  children: ReactNode
}

const SLACK = 10

/** A row with a quick action for swiping it sideways. The list still scrolls. */
export function SwipeRow({ toRight, toLeft, children }: SwipeRowProps) {
  const front = useRef<HTMLDivElement>(null)
  const drag = useRef<{ id: number; x: number; y: number; way: number; isTaken: boolean } | undefined>(undefined)
  const wasPulled = useRef(false)
  const [shown, setShown] = useState<SwipeAction>()

  const moveTo = (way: number, isFollowing: boolean) => {
    if (!front.current) return
    front.current.style.transition = isFollowing ? 'none' : ''
    front.current.style.transform = way === 0 ? '' : `translateX(${way}px)`
  }
  const actions = useRef({ toRight, toLeft })
  actions.current = { toRight, toLeft }
  const actionFor = (way: number) => (way > 0 ? actions.current.toRight : actions.current.toLeft)

  const onMove = (event: PointerEvent) => {
    const now = drag.current
    if (now?.id !== event.pointerId) return
    const [across, along] = [event.clientX - now.x, event.clientY - now.y]
    if (!now.isTaken) {
      if (Math.max(Math.abs(across), Math.abs(along)) < SLACK) return
      if (Math.abs(along) > Math.abs(across)) return letGo()
      now.isTaken = true
      wasPulled.current = true
      front.current?.setPointerCapture(event.pointerId)
    }
    const action = actionFor(across)
    now.way = action ? across : 0
    setShown(action)
    moveTo(now.way, true)
  }
  const onEnd = (event: PointerEvent) => {
    const last = drag.current
    if (last?.id !== event.pointerId) return
    letGo()
    if (!last.isTaken || !front.current) return
    moveTo(0, false)
    const action = actionFor(last.way)
    const width = front.current.offsetWidth
    if (event.type === 'pointerup' && action && Math.abs(last.way) >= width * action.threshold) action.onSwipe()
  }
  const following = useRef<AbortController>(null)
  const letGo = () => {
    drag.current = undefined
    following.current?.abort()
  }
  /** On the window, because the row loses the pointer when the list is reordered. */
  const follow = (event: { pointerId: number; clientX: number; clientY: number }) => {
    letGo()
    drag.current = { id: event.pointerId, x: event.clientX, y: event.clientY, way: 0, isTaken: false }
    following.current = new AbortController()
    const { signal } = following.current
    window.addEventListener('pointermove', onMove, { signal })
    window.addEventListener('pointerup', onEnd, { signal })
    window.addEventListener('pointercancel', onEnd, { signal })
  }
  useEffect(
    () => () => {
      following.current?.abort()
      drag.current = undefined
      // the row may still exist although its page was covered
      if (front.current) front.current.style.transform = ''
    },
    [],
  )

  // the click at the end of a swipe is no tap
  const holdBackTap = (event: MouseEvent) => {
    if (wasPulled.current) event.stopPropagation()
    wasPulled.current = false
  }
  return (
    <div className={styles.row}>
      {shown && <div className={styles.behind}>{shown.behind}</div>}
      <div
        ref={front}
        className={styles.front}
        onPointerDown={(event) => {
          wasPulled.current = false
          if (event.isPrimary && event.button === 0) follow(event)
        }}
        onClickCapture={holdBackTap}
        onTransitionEnd={(event) => event.target === event.currentTarget && !drag.current && setShown(undefined)}
      >
        {children}
      </div>
    </div>
  )
}
