import { type ReactNode, useLayoutEffect, useRef } from 'react'
import type { Overlay } from '@/core/router'
import styles from './FullScreenLayer.module.css'

interface FullScreenLayerProps {
  overlay: Pick<Overlay, 'leaving' | 'gone'>
  /** for screen readers */
  label: string
  background: string
  testId?: string
  children: ReactNode
}

/** A layer over the whole page, for viewing and editing pictures. */
export function FullScreenLayer({ overlay, label, background, testId, children }: FullScreenLayerProps) {
  const { leaving } = overlay
  const layer = useRef<HTMLDivElement>(null)
  const gone = useRef(overlay.gone)

  useLayoutEffect(() => {
    const opener = document.activeElement
    layer.current?.focus({ preventScroll: true })
    return () => {
      if (opener instanceof HTMLElement) setTimeout(() => opener.isConnected && opener.focus({ preventScroll: true }))
    }
  }, [])

  useLayoutEffect(() => {
    if (!leaving) {
      layer.current?.animate([{ opacity: 0 }, {}], { duration: 180, easing: 'ease-out' })
      return
    }
    const way = layer.current?.animate([{}, { opacity: 0 }], { duration: 140, easing: 'ease-in', fill: 'forwards' })
    way?.finished.then(
      () => gone.current(),
      () => gone.current(),
    )
  }, [leaving])

  return (
    <div
      ref={layer}
      className={styles.layer}
      style={{ background }}
      role="dialog"
      aria-modal
      aria-label={label}
      tabIndex={-1}
      inert={leaving}
      data-testid={testId}
    >
      {children}
    </div>
  )
}
