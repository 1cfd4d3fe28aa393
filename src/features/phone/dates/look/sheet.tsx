import type { ReactNode } from 'react'
import { AppBottomSheet, type AppBottomSheetProps, showAppSheet } from '@/ui/sheets'
import look from './dateLook.module.css'

type Draw<R> = (close: (result?: R) => void) => ReactNode

interface OpeningOptions {
  /** True if the sheet's button pays for something or ends something. */
  careful?: boolean
  heightShare?: number
}

/** A sheet in the colors of the date pages. */
export const DateSheet = (props: AppBottomSheetProps) => (
  <div className={`${look.dates} ${look.sheet}`}>
    <AppBottomSheet padding="4px 18px 20px" {...props} />
  </div>
)

/**
 * Opens a sheet. The content must draw the `DateSheet` itself, so that it can give it a footer. Returns undefined if
 * the user dismisses it.
 */
export const openDateSheet = <R,>(draw: Draw<R>, { careful, heightShare = 0.86 }: OpeningOptions = {}) =>
  showAppSheet<R>(({ close }) => draw(close), { barrier: 0.72, careful, heightShare })

/** Like `openDateSheet`, but puts the content into a `DateSheet`. */
export const showDateSheet = <R,>(
  draw: Draw<R>,
  { careful, heightShare, ...sheet }: OpeningOptions & Pick<AppBottomSheetProps, 'padding' | 'testId'> = {},
) => openDateSheet<R>((close) => <DateSheet {...sheet}>{draw(close)}</DateSheet>, { careful, heightShare })
