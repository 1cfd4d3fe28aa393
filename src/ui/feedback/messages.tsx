import { type AnimationEvent, type CSSProperties, useLayoutEffect, useRef, useState } from 'react'
import { useHolder } from '@/core/holders'
import type { PageEntry } from '@/core/router/entries'
import { stack } from '@/core/router/router'
import { Icon, type IconName } from '../Icon'
import styles from './messages.module.css'
import {
  type GameNotice,
  gameNoticeSlot,
  type NoticeKind,
  type Slot,
  type Snack,
  snackSlot,
  type Toast,
  toastSlot,
} from './slots'

type Shown<T> = T & { readonly id: number }

/** Each message comes, stays and goes in CSS; the end of its way out takes it from its slot. */
function removeAtEnd<T>(slot: Slot<T>, id: number) {
  return (event: AnimationEvent) => {
    if (event.target === event.currentTarget && event.animationName.includes('leave')) slot.remove(id)
  }
}

/** Once it has been read it makes room for a sheet or dialog that somebody has gone on to. */
const stay = (seconds: number, isInTheWay = false) =>
  ({ '--stay': `${isInTheWay ? Math.min(seconds, 1.2) : seconds}s` }) as CSSProperties

const countOverlays = (pages: readonly PageEntry[]) =>
  pages.reduce((sum, { overlays }) => sum + overlays.filter(({ overlay }) => !overlay.leaving).length, 0)

/** Whether a sheet or dialog has opened since the message came. */
function useIsOverlaid(): boolean {
  const opened = useHolder(stack.pages, countOverlays)
  const [openedBefore] = useState(opened)
  return opened > openedBefore
}

export function ToastView({ toast }: { toast: Shown<Toast> }) {
  const isInTheWay = useIsOverlaid()
  return (
    <div
      className={styles.toast}
      data-place={toast.place}
      data-testid="toast"
      style={{ ...stay(toast.seconds, isInTheWay), background: toast.color }}
      onAnimationEnd={removeAtEnd(toastSlot, toast.id)}
    >
      {toast.text}
    </div>
  )
}

/** Where an element stands once it and all around it have come in. Nothing for one that is not drawn. */
function findRestingTop(element: Element): number {
  const { top, height } = element.getBoundingClientRect()
  if (height === 0) return Number.NaN
  let way = 0
  for (let part: Element | null = element; part; part = part.parentElement)
    way += new DOMMatrix(getComputedStyle(part).transform).m42
  return top - way
}

/**
 * Keeps the bar above what the page marks with `data-below-snacks`: its main button, or the field with the user's
 * words, which may grow meanwhile.
 */
function standClear(snack: HTMLElement | null) {
  const room = snack?.offsetParent
  if (!snack || !room) return
  const marked = [...document.querySelectorAll('[data-below-snacks]')]
  const place = () => {
    const { top: highest, bottom: lowest } = room.getBoundingClientRect()
    // a page that is swiped away may still show its button higher up
    const lowerPart = lowest - (lowest - highest) / 3
    const tops = marked.map(findRestingTop).filter((top) => top > lowerPart && top < lowest)
    if (tops.length > 0) snack.style.setProperty('--taken', `${lowest - Math.min(...tops) + 8}px`)
  }
  place()
  const watcher = new ResizeObserver(place)
  for (const element of marked) watcher.observe(element)
  return () => watcher.disconnect()
}

export function SnackView({ snack }: { snack: Shown<Snack> }) {
  const { action } = snack
  const bar = useRef<HTMLDivElement>(null)
  const isInTheWay = useIsOverlaid() && !snack.error && !action
  useLayoutEffect(() => standClear(bar.current), [])
  const [look] = useState(() => stack.pages.get().findLast((page) => !page.leaving)?.look)
  return (
    <div
      ref={bar}
      className={styles.snack}
      data-look={look}
      data-error={snack.error ? '' : undefined}
      data-centred={snack.centred ? '' : undefined}
      data-testid={snack.testId ?? 'snack'}
      style={{
        ...stay(snack.seconds, isInTheWay),
        ...(snack.color && { background: snack.color, color: '#fff' }),
      }}
      onAnimationEnd={removeAtEnd(snackSlot, snack.id)}
    >
      {snack.icon && <Icon name={snack.icon} size={20} />}
      <p>{snack.text}</p>
      {action && (
        <button
          type="button"
          onClick={() => {
            snackSlot.remove(snack.id)
            action.onTap()
          }}
        >
          {action.label}
        </button>
      )}
    </div>
  )
}

const NOTICE_LOOKS: Record<NoticeKind, { accent: string; icon: IconName }> = {
  info: { accent: '#e8c88a', icon: 'info_outlined' },
  success: { accent: '#8fbf9f', icon: 'check' },
  warning: { accent: '#e8c88a', icon: 'warning_amber' },
  error: { accent: '#d97757', icon: 'error_outline' },
}

export function GameNoticeView({ notice }: { notice: Shown<GameNotice> }) {
  const { accent, icon } = NOTICE_LOOKS[notice.kind]
  return (
    <div
      className={styles.notice}
      data-testid="game-notice"
      style={{ ...stay(3), '--accent-of-kind': accent } as CSSProperties}
      onAnimationEnd={removeAtEnd(gameNoticeSlot, notice.id)}
    >
      <span className={styles.tile}>
        <Icon name={icon} size={17} />
      </span>
      <p>{notice.text}</p>
    </div>
  )
}
