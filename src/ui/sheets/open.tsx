import type { ReactNode } from 'react'
import { router } from '@/core/router'
import { OverlayFrame } from './OverlayFrame'

export interface Opened<R> {
  /** Closes the sheet or dialog and answers whoever opened it. */
  close(result?: R): void
}

type View<R> = (opened: Opened<R>) => ReactNode

export interface SheetOptions {
  /** The greatest height as a share of the screen's. */
  heightShare?: number
  /** It takes all of that, however little it holds. */
  isTall?: boolean
  /** How dark the page below gets, 0 to 1. */
  barrier?: number
  /** Whether a tap beside it, a swipe or the back key may close it; "back": only the key. */
  dismissible?: boolean | 'back'
  /** Its button pays or destroys, and may lie where the last tap was: it takes no tap in its first moments. */
  careful?: boolean
}

/** Opens a sheet over the top page and answers what it is closed with; undefined when it was only dismissed. */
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

/** Opens a dialog in the middle of the top page; otherwise like `showAppSheet`. */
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

/** Opens a panel at the right edge of the top page, as high as the screen. Sheets and pages may open over it. */
export const showAppDrawer = <R = unknown>(view: View<R>): Promise<R | undefined> =>
  router.present<R>((overlay) => (
    <OverlayFrame overlay={overlay} kind="drawer" barrier={0.5} dismissible>
      {view(overlay)}
    </OverlayFrame>
  ))
