import {
  type AnimationEvent,
  type CSSProperties,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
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
import { standClear } from './standClear'

type Shown<T> = T & { readonly id: number }

/** Messages appear and disappear by CSS animations. At the end of the last one the message is removed. */
function removeAtEnd<T>(slot: Slot<T>, id: number) {
  return (event: AnimationEvent) => {
    if (event.target === event.currentTarget && event.animationName.includes('leave')) slot.remove(id)
  }
}

/** A message that covers a sheet or dialog which was opened after it disappears sooner. */
const stay = (seconds: number, isInTheWay = false) =>
  ({ '--stay': `${isInTheWay ? Math.min(seconds, 1.2) : seconds}s` }) as CSSProperties

const countOverlays = (pages: readonly PageEntry[]) =>
  pages.reduce((sum, { overlays }) => sum + overlays.filter(({ overlay }) => !overlay.leaving).length, 0)

/** Returns a new object whenever a page, sheet or dialog opens or closes, and when a page's animation has ended. */
const findTopPage = (pages: readonly PageEntry[]) => pages.findLast((page) => !page.leaving)

/**
 * What opens within this time belongs to the message. After a refusal, for example, the form opens again, and the
 * message says what to correct.
 */
const TOGETHER_MS = 500

/**
 * Moves a message so that it covers nothing important. Returns whether a sheet or dialog has opened since the message
 * appeared, except one that belongs to it.
 */
function useClearPlace(message: RefObject<HTMLElement | null>): boolean {
  const opened = useHolder(stack.pages, countOverlays)
  const [openedBefore, setOpenedBefore] = useState(opened)
  useEffect(() => {
    const timer = setTimeout(() => setOpenedBefore(countOverlays(stack.pages.get())), TOGETHER_MS)
    return () => clearTimeout(timer)
  }, [])
  const top = useHolder(stack.pages, findTopPage)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the free space changes when something opens or closes
  useLayoutEffect(() => (message.current ? standClear(message.current) : undefined), [top])
  return opened > openedBefore
}

export function ToastView({ toast }: { toast: Shown<Toast> }) {
  const bubble = useRef<HTMLDivElement>(null)
  const isInTheWay = useClearPlace(bubble)
  return (
    <div
      ref={bubble}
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

export function SnackView({ snack }: { snack: Shown<Snack> }) {
  const { action } = snack
  const bar = useRef<HTMLDivElement>(null)
  const isInTheWay = useClearPlace(bar) && !snack.error && !action
  const [look] = useState(() => findTopPage(stack.pages.get())?.look)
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
