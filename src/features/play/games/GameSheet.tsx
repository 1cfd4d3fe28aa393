import type { ReactNode } from 'react'
import { accentStyle } from '@/ui/accent'
import { type Opened, type SheetOptions, showAppSheet } from '@/ui/sheets'
import styles from './GameSheet.module.css'

interface GameSheetOptions extends SheetOptions {
  readonly accent: string
  readonly testId?: string
}

/** Opens a sheet in the game's accent. It is dark in the phone's day mode, too. Closes the keyboard. */
export function showGameSheet<R>(
  view: (opened: Opened<R>) => ReactNode,
  { accent, testId, ...options }: GameSheetOptions,
): Promise<R | undefined> {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
  return showAppSheet<R>(
    (opened) => (
      <section className={styles.sheet} style={accentStyle(accent)} data-testid={testId}>
        <span className={styles.handle} data-sheet-handle />
        {view(opened)}
      </section>
    ),
    { barrier: 0.85, ...options },
  )
}
