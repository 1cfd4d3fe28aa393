import { type MouseEvent, type PointerEvent, type ReactNode, useRef, useState } from 'react'
import styles from './SwipeRow.module.css'

export interface SwipeAction {
  /** how far the row must be pulled, as a share of its width */
  threshold: number
  /** what comes to light behind the row */
  behind: ReactNode
  /** runs when the finger lets go; the row slides back at once */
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

/** A row that can be pulled sideways for what is done to it most. Lists scroll as before. */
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
  const onPointerMove = (event: PointerEvent<HTMLDivElement>) => {
    const now = drag.current
    if (now?.id !== event.pointerId) return
    const [across, along] = [event.clientX - now.x, event.clientY - now.y]
    if (!now.isTaken) {
      if (Math.max(Math.abs(across), Math.abs(along)) < SLACK) return
      if (Math.abs(along) > Math.abs(across)) {
        drag.current = undefined
        return
      }
      now.isTaken = true
      wasPulled.current = true
      event.currentTarget.setPointerCapture(event.pointerId)
    }
    const action = across > 0 ? toRight : toLeft
    now.way = action ? across : 0
    setShown(action)
    moveTo(now.way, true)
  }
  const end = (event: PointerEvent<HTMLDivElement>) => {
    const last = drag.current
    drag.current = undefined
    if (!last?.isTaken) return
    moveTo(0, false)
    const action = last.way > 0 ? toRight : toLeft
    const width = event.currentTarget.offsetWidth
    if (event.type === 'pointerup' && action && Math.abs(last.way) >= width * action.threshold) action.onSwipe()
  }
  // the tap that a pull ends in is none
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
          if (event.isPrimary && event.button === 0)
            drag.current = { id: event.pointerId, x: event.clientX, y: event.clientY, way: 0, isTaken: false }
        }}
        onPointerMove={onPointerMove}
        onPointerUp={end}
        onPointerCancel={end}
        onClickCapture={holdBackTap}
        onTransitionEnd={(event) => event.target === event.currentTarget && !drag.current && setShown(undefined)}
      >
        {children}
      </div>
    </div>
  )
}
