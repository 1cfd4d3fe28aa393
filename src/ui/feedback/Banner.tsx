import { type CSSProperties, type PointerEvent, type ReactNode, useEffect, useRef, useState } from 'react'
import { haptic } from '@/platform/phone'
import { Icon } from '../Icon'
import { letTapsThrough } from '../ignoreEarlyTaps'
import styles from './Banner.module.css'
import { BannerPicture } from './BannerPicture'
import { type BannerContent, bannerSlot, type InAppBannerContent, type MicroChatBannerContent } from './slots'

const DISPLAY_TIME = 4000
const APP_NAME = 'vu'

/** A frosted panel that slides in from above, can be pushed back up, and disappears by itself. */
export function Banner({ banner }: { banner: BannerContent & { readonly id: number } }) {
  const [leaving, setLeaving] = useState(false)
  const drag = useDrag(() => setLeaving(true))
  const remove = () => bannerSlot.remove(banner.id)

  useEffect(() => {
    haptic('selection')
    const timer = setTimeout(() => setLeaving(true), DISPLAY_TIME)
    return () => clearTimeout(timer)
  }, [])

  const tap = () => {
    if (drag.moved()) return
    banner.onTap?.()
    remove()
  }
  const isNotice = banner.kind === 'notice'
  const label = isNotice
    ? [banner.title, banner.message].filter(Boolean).join('，')
    : `${APP_NAME}，${banner.title}：${banner.message}`
  return (
    <div
      className={styles.place}
      data-kind={banner.kind}
      data-leaving={leaving ? '' : undefined}
      style={{ '--banner-accent': isNotice ? banner.accent : '#34c759' } as CSSProperties}
      onAnimationEnd={(event) => {
        if (leaving && event.target === event.currentTarget) remove()
      }}
    >
      <div
        className={styles.panel}
        // it can slide under a finger that is about to tap the page's header
        ref={letTapsThrough}
        role="alert"
        data-testid={isNotice ? 'in-app-banner' : 'micro-chat-banner'}
        {...drag.handlers}
        // keeps the focus where it is: the user can go on typing, and closing the banner needs no extra layout
        onMouseDown={(event) => event.preventDefault()}
      >
        {isNotice ? (
          <Notice banner={banner} label={label} onTap={tap} onClose={() => setLeaving(true)} />
        ) : (
          <TapArea label={label} onTap={tap}>
            <MicroChatMessage banner={banner} />
          </TapArea>
        )}
      </div>
    </div>
  )
}

function TapArea({ label, onTap, children }: { label: string; onTap: () => void; children: ReactNode }) {
  return (
    <button type="button" className={styles.content} aria-label={label} onClick={onTap}>
      {children}
    </button>
  )
}

function Notice(props: { banner: InAppBannerContent; label: string; onTap: () => void; onClose: () => void }) {
  const { banner, label, onTap, onClose } = props
  return (
    <>
      <TapArea label={label} onTap={onTap}>
        <BannerPicture
          url={banner.imageUrl}
          outlined
          plain={
            <span className={styles.badge}>
              <Icon name={banner.icon} size={22} />
            </span>
          }
        />
        <span className={styles.words}>
          <strong className={styles.title}>{banner.title}</strong>
          {banner.message && <span className={styles.message}>{banner.message}</span>}
        </span>
        {banner.onTap && <Icon name="chevron_right" size={20} className={styles.more} />}
      </TapArea>
      {!banner.onTap && (
        <button type="button" className={styles.close} aria-label="关闭通知" onClick={onClose}>
          <Icon name="close" size={16} />
        </button>
      )}
      <span className={styles.countdown} />
    </>
  )
}

function MicroChatMessage({ banner }: { banner: MicroChatBannerContent }) {
  return (
    <>
      <BannerPicture
        url={banner.avatarUrl}
        plain={
          <span className={styles.app}>
            <Icon name="chat_bubble" size={22} />
          </span>
        }
        corner={
          <span className={styles.appBadge} data-testid="phone-banner-app-badge">
            <Icon name="chat_bubble" size={11} />
          </span>
        }
      />
      <span className={styles.words}>
        <span className={styles.heading}>
          <strong className={styles.title}>{banner.title}</strong>
          <small>{APP_NAME} · 现在</small>
        </span>
        {banner.message && <span className={styles.message}>{banner.message}</span>}
      </span>
    </>
  )
}

/**
 * Upwards the banner follows the finger, downwards it only stretches. A push of 28 pixels or a quick flick upwards
 * closes it.
 */
function useDrag(dismiss: () => void) {
  const start = useRef<{ id: number; y: number; lastY: number; lastTime: number; speed: number } | undefined>(undefined)
  const wasMoved = useRef(false)
  const move = (panel: HTMLElement, offset: number) => {
    panel.style.transform = offset ? `translateY(${offset > 0 ? offset * 0.22 : offset}px)` : ''
  }
  const end = (event: PointerEvent<HTMLElement>) => {
    const from = start.current
    if (from?.id !== event.pointerId) return
    start.current = undefined
    const offset = event.clientY - from.y
    event.currentTarget.style.transition = ''
    if (event.type === 'pointerup' && (offset < -28 || (wasMoved.current && from.speed < -200))) dismiss()
    else move(event.currentTarget, 0)
  }
  return {
    /** whether the last touch was a drag, not a tap */
    moved: () => wasMoved.current,
    handlers: {
      onPointerDown(event: PointerEvent<HTMLElement>) {
        start.current = {
          id: event.pointerId,
          y: event.clientY,
          lastY: event.clientY,
          lastTime: event.timeStamp,
          speed: 0,
        }
        wasMoved.current = false
      },
      onPointerMove(event: PointerEvent<HTMLElement>) {
        const from = start.current
        if (from?.id !== event.pointerId) return
        const offset = event.clientY - from.y
        if (!wasMoved.current) {
          if (Math.abs(offset) < 6) return
          wasMoved.current = true
          event.currentTarget.setPointerCapture(event.pointerId)
          event.currentTarget.style.transition = 'none'
        }
        const time = Math.max(1, event.timeStamp - from.lastTime)
        from.speed = ((event.clientY - from.lastY) / time) * 1000
        from.lastY = event.clientY
        from.lastTime = event.timeStamp
        move(event.currentTarget, offset)
      },
      onPointerUp: end,
      onPointerCancel: end,
    },
  }
}
