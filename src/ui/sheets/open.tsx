import type { ReactNode } from 'react'
import { router } from '@/core/router'
import { OverlayFrame } from './OverlayFrame'

export interface Opened<R> {
  /** Closes the sheet or dialog. Its opener gets the result. */
  close(result?: R): void
}

type View<R> = (opened: Opened<R>) => ReactNode

export interface SheetOptions {
  /** The maximum height, as a fraction of the screen's. */
  heightShare?: number
  /** Always uses the maximum height. */
  isTall?: boolean
  /** How dark the page below becomes, 0 to 1. */
  barrier?: number
  /** Whether a tap outside, a swipe or the back key closes it. With "back" only the key does. */
  dismissible?: boolean | 'back'
  /**
   * For buttons that pay or delete something: they ignore taps for a moment, because they may be where the last tap
   * was.
   */
  careful?: boolean
}

/** Opens a sheet over the top page. Resolves to its result, or to undefined when it was dismissed. */
export function showAppSheet<R = unknown>(view: View<R>, options: SheetOptions = {}): Promise<R | undefined> {
  const { heightShare = 0.92, isTall, barrier = 0.6, dismissible = true, careful } = options
  return router.present<R>(
    (overlay) => (
      <OverlayFrame
        overlay={overlay}
        kind="sheet"
        barrier={barrier}
        heightShare={heightShare}
        isTall={isTall}
        dismissible={dismissible === true}
        careful={careful}
      >
        {view(overlay)}
      </OverlayFrame>
    ),
    { dismissible: dismissible !== false },
  )
}

/** Opens a dialog in the middle of the top page. Works like `showAppSheet`. */
export function showAppDialog<R = unknown>(
  view: View<R>,
  options: Omit<SheetOptions, 'heightShare' | 'isTall'> & { width?: number } = {},
): Promise<R | undefined> {
  const { barrier = 0.6, dismissible = true, careful, width } = options
  return router.present<R>(
    (overlay) => (
      <OverlayFrame
        overlay={overlay}
        kind="dialog"
        barrier={barrier}
        width={width}
        dismissible={dismissible === true}
        careful={careful}
      >
        {view(overlay)}
      </OverlayFrame>
    ),
    { dismissible: dismissible !== false },
  )
}

/** Opens a full-height panel at the right edge of the top page. Sheets and pages may open over it. */
export const showAppDrawer = <R = unknown>(view: View<R>): Promise<R | undefined> =>
  router.present<R>((overlay) => (
    <OverlayFrame overlay={overlay} kind="drawer" barrier={0.5} dismissible>
      {view(overlay)}
    </OverlayFrame>
  ))
