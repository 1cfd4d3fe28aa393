import type { ReactNode } from 'react'
import { newKey, type OverlayEntry } from './entries'
import { createGuards } from './pageLife'
import type { Overlay, OverlayOptions } from './types'

/** An overlay is removed after this time, even if its view never reports that the closing animation has ended. */
const LONGEST_WAY_OUT_MS = 1_000

type Edit = (overlays: readonly OverlayEntry[]) => readonly OverlayEntry[]

/** Puts an overlay among those of its page, which `change` edits. */
export const openOverlay = <R>(
  render: (overlay: Overlay<R>) => ReactNode,
  { dismissible = true }: OverlayOptions,
  change: (edit: Edit) => void,
) =>
  new Promise<R | undefined>((resolve) => {
    const key = newKey()
    let isOpen = true
    const gone = () => change((all) => all.filter((other) => other.key !== key))
    const close = (result?: R) => {
      if (!isOpen) return
      isOpen = false
      change((all) =>
        all.map((other) => (other.key === key ? { ...other, overlay: { ...other.overlay, leaving: true } } : other)),
      )
      setTimeout(gone, LONGEST_WAY_OUT_MS)
      resolve(result)
    }
    const entry: OverlayEntry = {
      key,
      overlay: { key, leaving: false, close: close as Overlay['close'], gone },
      render: render as OverlayEntry['render'],
      dismissible,
      guards: createGuards(),
      answer: (result) => resolve(result as R | undefined),
    }
    change((all) => [...all, entry])
  })
