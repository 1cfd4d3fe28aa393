import type { ReactNode } from 'react'
import { AppBottomSheet, type AppBottomSheetProps, showAppSheet } from '@/ui/sheets'
import look from './dateLook.module.css'

type Draw<R> = (close: (result?: R) => void) => ReactNode

interface OpeningOptions {
  /** Its button pays or ends something. */
  careful?: boolean
  heightShare?: number
}

/** The frame of a sheet over the night city. */
export const DateSheet = (props: AppBottomSheetProps) => (
  <div className={`${look.dates} ${look.sheet}`}>
    <AppBottomSheet padding="4px 18px 20px" {...props} />
  </div>
)

/** Opens a `DateSheet` that is drawn by its content, for buttons below it; undefined when it was only dismissed. */
export const openDateSheet = <R,>(draw: Draw<R>, { careful, heightShare = 0.86 }: OpeningOptions = {}) =>
  showAppSheet<R>(({ close }) => draw(close), { barrier: 0.72, careful, heightShare })

/** The same for plain content. */
export const showDateSheet = <R,>(
  draw: Draw<R>,
  { careful, heightShare, ...sheet }: OpeningOptions & Pick<AppBottomSheetProps, 'padding' | 'testId'> = {},
) => openDateSheet<R>((close) => <DateSheet {...sheet}>{draw(close)}</DateSheet>, { careful, heightShare })
