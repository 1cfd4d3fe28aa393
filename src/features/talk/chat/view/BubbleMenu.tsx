/*
 * Shows a small menu beside the finger that holds a message. `openBubbleMenu` presents it as an
 * overlay of the router, and the component places itself before the first paint. Closing happens
 * in two steps: the overlay is marked as leaving, which plays the exit animation, and is removed
 * when that has ended.
 */
import { Fragment, type MouseEvent, useLayoutEffect, useRef } from 'react'
import { type Overlay, router } from '@/core/router'
import { haptic } from '@/platform/phone'
import { Icon, type IconName } from '@/ui/Icon'
import type { PressPoint } from '@/ui/useLongPress'
import styles from './BubbleMenu.module.css'
import { MENU_WIDTH, placeBubbleMenu } from './bubbleMenuPlace'

export interface BubbleMenuEntry {
  readonly icon: IconName
  /**
   * Also used as the React key, so it must be unique within a menu.
   */
  readonly label: string
  readonly destructive?: boolean
  readonly testId?: string
  readonly onTap: () => void
}

const IN: KeyframeAnimationOptions = { duration: 140, easing: 'cubic-bezier(0.175, 0.885, 0.32, 1.275)' }
/**
 * `forwards` holds the last frame. Without it the menu could flash up again between the end of the
 * animation and its removal.
 */
const OUT: KeyframeAnimationOptions = { duration: 110, easing: 'ease-in', fill: 'forwards' }

interface BubbleMenuProps {
  overlay: Overlay
  press: PressPoint
  entries: readonly BubbleMenuEntry[]
}

function BubbleMenu({ overlay, press, entries }: BubbleMenuProps) {
  const { leaving, close, gone } = overlay
  const layer = useRef<HTMLDivElement>(null)
  const menu = useRef<HTMLDivElement>(null)

  // A layout effect, so that the menu is never painted in a wrong place. The press is converted
  // from screen to layer coordinates: at x 200 in a layer that starts at 40, it becomes 160. The
  // layer's paddings are passed on as insets.
  useLayoutEffect(() => {
    const [room, panel] = [layer.current, menu.current]
    if (!room || !panel) return
    const { paddingTop, paddingBottom } = getComputedStyle(room)
    const { left, top, width, height } = room.getBoundingClientRect()
    const insets = { top: Number.parseFloat(paddingTop), bottom: Number.parseFloat(paddingBottom) }
    const place = placeBubbleMenu({ x: press.x - left, y: press.y - top }, { width, height, ...insets }, entries.length)
    panel.style.left = `${place.left}px`
    panel.style.top = `${place.top}px`
    // a text field keeps the focus, because the keyboard would close and everything would move under the finger
    if (!document.activeElement?.matches('input, textarea')) panel.focus({ preventScroll: true })
  }, [press, entries])

  // The empty keyframe stands for the normal look of the menu, so both directions share `far`.
  useLayoutEffect(() => {
    const far = { opacity: 0, transform: 'scale(0.92)' }
    const way = menu.current?.animate(leaving ? [{}, far] : [far, {}], leaving ? OUT : IN)
    // `gone` is also called if the animation is cancelled, as the overlay would otherwise stay.
    if (leaving) way?.finished.then(gone, gone)
  }, [leaving, gone])

  // The menu opens while a finger is on the screen. Lifting it must not count as a tap on the menu.
  const wasTouched = useRef(false)
  // Until a pointer has gone down on the layer itself, a click can only stem from the press that
  // opened the menu. Clicks from the keyboard have a `detail` of 0 and pass.
  const dropFirstRelease = (event: MouseEvent) => {
    if (!wasTouched.current && event.detail > 0) event.stopPropagation()
  }
  return (
    <div
      ref={layer}
      className={styles.layer}
      inert={leaving}
      onPointerDownCapture={() => {
        wasTouched.current = true
      }}
      onClickCapture={dropFirstRelease}
    >
      <button type="button" tabIndex={-1} aria-label="关闭" className={styles.barrier} onClick={() => close()} />
      <div ref={menu} role="menu" tabIndex={-1} className={styles.menu} style={{ width: MENU_WIDTH }}>
        {entries.map(({ icon, label, destructive, testId, onTap }, place) => (
          <Fragment key={label}>
            {place > 0 && <hr className={styles.line} />}
            <button
              type="button"
              role="menuitem"
              className={styles.entry}
              data-destructive={destructive ? '' : undefined}
              data-testid={testId}
              onClick={() => {
                // The layer is inert while it is leaving, so a second tap can't run the entry
                // again.
                close()
                onTap()
              }}
            >
              <Icon name={icon} size={18} />
              {label}
            </button>
          </Fragment>
        ))}
      </div>
    </div>
  )
}

/** Opens the menu of a message next to the finger that is pressing it. */
export function openBubbleMenu(press: PressPoint, entries: readonly BubbleMenuEntry[]) {
  haptic('medium')
  void router.present((overlay) => <BubbleMenu overlay={overlay} press={press} entries={entries} />)
}
