import type { ReactNode } from 'react'
import { AppBottomSheet, type AppBottomSheetProps, showAppSheet } from '@/ui/sheets'
import look from './dateLook.module.css'

interface DateSheetOptions extends Pick<AppBottomSheetProps, 'padding' | 'testId'> {
  /** Its button pays or ends something. */
  careful?: boolean
  heightShare?: number
}

/** A sheet over the night city; undefined when it was only dismissed. */
export function showDateSheet<R>(
  draw: (close: (result?: R) => void) => ReactNode,
  { careful, heightShare = 0.86, ...sheet }: DateSheetOptions = {},
): Promise<R | undefined> {
  return showAppSheet<R>(
    ({ close }) => (
      <div className={`${look.dates} ${look.sheet}`}>
        <AppBottomSheet padding="4px 18px 20px" {...sheet}>
          {draw(close)}
        </AppBottomSheet>
      </div>
    ),
    { barrier: 0.72, careful, heightShare },
  )
}
