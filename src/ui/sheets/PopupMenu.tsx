import { useLayoutEffect, useRef } from 'react'
import { type Overlay, router } from '@/core/router'
import { Icon } from '../Icon'
import { ignoreEarlyTaps } from '../ignoreEarlyTaps'
import type { SheetAction } from './ActionSheet'
import styles from './PopupMenu.module.css'

export interface MenuAction<R> extends SheetAction<R> {
  /** a second line */
  note?: string
}

interface PopupMenuProps<R> {
  overlay: Overlay<R>
  button: DOMRect
  actions: readonly MenuAction<R>[]
}

const FAR = { opacity: 0, transform: 'scale(0.9)' }
const IN = { duration: 140, easing: 'cubic-bezier(0.215, 0.61, 0.355, 1)' }
const OUT: KeyframeAnimationOptions = { duration: 100, easing: 'ease-in', fill: 'forwards' }

function PopupMenu<R>({ overlay, button, actions }: PopupMenuProps<R>) {
  const { leaving, close, gone } = overlay
  const layer = useRef<HTMLDivElement>(null)
  const menu = useRef<HTMLDivElement>(null)

  useLayoutEffect(() => {
    const [room, panel] = [layer.current?.getBoundingClientRect(), menu.current]
    if (!room || !panel) return
    const opensLeft = button.left + panel.offsetWidth > room.right - 8
    const opensUp = button.bottom + panel.offsetHeight > room.bottom - 8
    const left = opensLeft ? button.right - panel.offsetWidth : button.left
    const top = opensUp ? button.top - panel.offsetHeight - 6 : button.bottom + 6
    panel.style.left = `${Math.max(left - room.left, 8)}px`
    panel.style.top = `${Math.max(top - room.top, 8)}px`
    panel.style.transformOrigin = `${opensLeft ? 'right' : 'left'} ${opensUp ? 'bottom' : 'top'}`
    panel.querySelector('button')?.focus({ preventScroll: true })
    ignoreEarlyTaps(layer.current)
  }, [button])

  useLayoutEffect(() => {
    const way = menu.current?.animate(leaving ? [{}, FAR] : [FAR, {}], leaving ? OUT : IN)
    if (leaving) way?.finished.then(gone, gone)
  }, [leaving, gone])

  return (
    <div ref={layer} className={styles.layer} inert={leaving}>
      <button type="button" tabIndex={-1} aria-label="关闭" className={styles.barrier} onClick={() => close()} />
      <div ref={menu} role="menu" tabIndex={-1} className={styles.menu}>
        {actions.map(({ label, value, icon, destructive, note, testId }) => (
          <button
            key={label}
            type="button"
            role="menuitem"
            className={styles.action}
            data-destructive={destructive ? '' : undefined}
            data-testid={testId}
            onClick={() => close(value)}
          >
            {icon && <Icon name={icon} size={18} />}
            {note ? (
              <span>
                {label}
                <small className={styles.note}>{note}</small>
              </span>
            ) : (
              label
            )}
          </button>
        ))}
      </div>
    </div>
  )
}

/** Opens a small menu at a "more" button. Resolves to the value of the chosen action. */
export function showPopupMenu<R>(button: Element, actions: readonly MenuAction<R>[]): Promise<R | undefined> {
  const place = button.getBoundingClientRect()
  return router.present<R>((overlay) => <PopupMenu overlay={overlay} button={place} actions={actions} />)
}
