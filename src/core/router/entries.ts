import type { ReactNode } from 'react'
import type { Guards, PageLife } from './pageLife'
import type { Look, Overlay, Presentation } from './types'

let count = 0
/** Unique, also across reloads. */
export const newKey = () => `${Date.now().toString(36)}-${++count}`

export interface OverlayEntry {
  readonly key: string
  readonly overlay: Overlay
  readonly render: (overlay: Overlay) => ReactNode
  readonly dismissible: boolean
  readonly guards: Guards
  readonly answer: (result: unknown) => void
}

export interface PageEntry {
  readonly key: string
  /** The pattern of its route; undefined for a page without a location of its own. */
  readonly pattern: string | undefined
  /** Empty for a page that was opened before there were any locations. */
  readonly location: string
  /** The arguments that it gets again after a reload. */
  readonly keptArgs: unknown
  readonly title: string | undefined
  readonly presentation: Presentation
  readonly look: Look | undefined
  readonly view: ReactNode
  /** As in `PageOptions`. */
  readonly hasSteps?: boolean
  readonly life: PageLife
  readonly overlays: readonly OverlayEntry[]
  /** Its opening animation has ended, so the pages below need not be drawn. */
  readonly arrived: boolean
  /**
   * Closed, but drawn until its closing animation, or the opening animation of the page that replaces it, has ended.
   */
  readonly leaving: boolean
  readonly answer: (result: unknown) => void
}

/**
 * What one press of the back key closes: a page, or an overlay on it. Plain data, so that the browser can keep it
 * across reloads.
 */
export interface Layer {
  readonly key: string
  readonly location: string
  readonly keptArgs: unknown
  /** A page with a location, which can be opened again after a reload. */
  readonly isPage: boolean
  readonly hasSteps?: boolean
}

export const layersOf = (pages: readonly PageEntry[]): Layer[] =>
  pages.flatMap(({ key, pattern, life, keptArgs, hasSteps, overlays }) => {
    const page = { key, location: life.location, keptArgs, isPage: pattern !== undefined }
    const open = overlays.filter(({ overlay }) => !overlay.leaving)
    return [{ ...page, hasSteps }, ...open.map((other) => ({ ...page, key: other.key, isPage: false }))]
  })

/** The tab's history, which mirrors the layers. */
export interface TabHistory {
  /** Called when the layers have changed. */
  follow(): void
  stepBack(): void
}
