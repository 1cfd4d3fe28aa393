import { type ReactNode, useEffect, useLayoutEffect, useRef } from 'react'
import { useHolder } from '@/core/holders'
import { type Overlay, router } from '@/core/router'
import { stack } from '@/core/router/router'
import { ignoreEarlyPayment, ignoreEarlyTaps } from '../ignoreEarlyTaps'
import styles from './OverlayFrame.module.css'
import { followSwipeDown } from './swipeDown'

export interface OverlayFrameProps {
  overlay: Overlay<never>
  kind: 'sheet' | 'dialog' | 'drawer'
  /** how dark the page below becomes, 0 to 1 */
  barrier: number
  /** the maximum height of a sheet, as a fraction of the screen */
  heightShare?: number
  /** the sheet always has its maximum height */
  isTall?: boolean
  /** the maximum width, for dialogs with longer texts */
  width?: number
  dismissible: boolean
  /** for answers that cost something: ignores taps for a moment, in case of a slow double tap */
  careful?: boolean
  children: ReactNode
}

const FAR: Record<OverlayFrameProps['kind'], Keyframe> = {
  sheet: { transform: 'translateY(100%)' },
  dialog: { transform: 'scale(0.94)', opacity: 0 },
  drawer: { transform: 'translateX(100%)' },
}
const IN = { duration: 280, easing: 'cubic-bezier(0.2, 0.8, 0.2, 1)' }
const OUT = { duration: 200, easing: 'cubic-bezier(0.4, 0, 1, 1)', fill: 'forwards' } as const

/**
 * What all sheets and dialogs have in common: the dark layer over the page, the panel on it, and how they open, are
 * pulled down and close.
 */
export function OverlayFrame(props: OverlayFrameProps) {
  const { overlay, kind, barrier, heightShare, isTall, width, dismissible, careful = false, children } = props
  const { leaving } = overlay
  const panel = useRef<HTMLDivElement>(null)
  const shade = useRef<HTMLButtonElement>(null)
  const gone = useRef(overlay.gone)
  const isCareful = useRef(careful)
  const isCovered = useHolder(stack.pages, (pages) => {
    const beside = pages.find(({ overlays }) => overlays.some(({ key }) => key === overlay.key))?.overlays
    return beside?.findLast((other) => !other.overlay.leaving)?.key !== overlay.key
  })

  useLayoutEffect(() => {
    const element = panel.current
    if (!element) return
    const opener = document.activeElement
    if (isCareful.current) ignoreEarlyPayment(element.parentElement)
    else ignoreEarlyTaps(element.parentElement)
    // screen readers read its heading
    const heading = element.querySelector('h1, h2')?.textContent
    if (heading) element.ariaLabel = heading
    // unless a field inside has already taken the focus
    if (!element.contains(opener)) element.focus({ preventScroll: true })
    return () => {
      // gives the focus back to the button that opened it, but not to a text field, which would open the keyboard
      if (!(opener instanceof HTMLElement) || opener.matches('input, textarea, [contenteditable]')) return
      // the code that closed it may have moved the focus
      const now = document.activeElement
      if (now && now !== document.body && !element.contains(now)) return
      setTimeout(() => opener.isConnected && opener.focus({ preventScroll: true }))
    }
  }, [])

  useLayoutEffect(() => {
    const [element, dark] = [panel.current, shade.current]
    if (!element || !dark) return
    const isCalm = matchMedia('(prefers-reduced-motion: reduce)').matches
    const far = isCalm ? { opacity: 0 } : FAR[kind]
    if (!leaving) {
      element.animate([far, {}], IN)
      dark.animate([{ opacity: 0 }, {}], IN)
      return
    }
    dark.animate([{}, { opacity: 0 }], OUT)
    const way = element.animate([{}, far], OUT)
    way.finished.then(
      () => gone.current(),
      () => gone.current(),
    )
  }, [leaving, kind])

  useEffect(() => {
    const [element, dark] = [panel.current, shade.current]
    if (!element || !dark || kind !== 'sheet' || !dismissible || leaving) return
    const settle = (way: number) => {
      element.style.transform = way > 0 ? `translateY(${way}px)` : ''
      dark.style.opacity = way > 0 ? `${1 - way / element.offsetHeight}` : ''
    }
    return followSwipeDown(
      element,
      (way) => {
        element.style.transition = 'none'
        settle(way)
      },
      (closes) => {
        element.style.transition = ''
        // if a guard keeps the sheet open, it slides back
        if (closes) void router.back().then(() => !leavingNow.current && settle(0))
        else settle(0)
      },
    )
  }, [kind, dismissible, leaving])
  const leavingNow = useRef(leaving)
  leavingNow.current = leaving

  const dismiss = dismissible ? () => void router.back() : undefined
  return (
    <div
      className={styles.layer}
      data-kind={kind}
      inert={leaving || isCovered}
      aria-hidden={leaving || isCovered || undefined}
    >
      <button
        ref={shade}
        type="button"
        tabIndex={-1}
        aria-label="关闭"
        className={styles.barrier}
        style={{ background: `rgb(0 0 0 / ${barrier})` }}
        onClick={dismiss}
      />
      <div
        ref={panel}
        className={styles.panel}
        style={{
          // above the keyboard, a fraction of the remaining height would be too small
          [isTall ? 'height' : 'maxHeight']: heightShare && `max(${heightShare * 100}%, min(92%, 400px))`,
          ...(width && { width: `min(${width}px, 100% - 36px)`, maxWidth: 'none' }),
        }}
        role="dialog"
        aria-modal
        tabIndex={-1}
      >
        {children}
      </div>
    </div>
  )
}
