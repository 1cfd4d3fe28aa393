import type { ReactNode } from 'react'
import type { Guards, PageLife } from './pageLife'
import type { Look, Overlay, Presentation } from './types'

let count = 0
/** Unlike that of any page before, also over a reload. */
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
  /** Of its route; nothing for a page that has no location of its own. */
  readonly pattern: string | undefined
  /** Empty for a page that was opened before any location. */
  readonly location: string
  /** What it is opened with again after a reload. */
  readonly keptArgs: unknown
  readonly title: string | undefined
  readonly presentation: Presentation
  readonly look: Look | undefined
  readonly view: ReactNode
  /** As in `PageOptions`. */
  readonly hasSteps?: boolean
  readonly life: PageLife
  readonly overlays: readonly OverlayEntry[]
  /** Its way in has ended: what it hides need not be drawn. */
  readonly arrived: boolean
  /** Closed; drawn until its way out, or the way in of the page that takes its place, has ended. */
  readonly leaving: boolean
  readonly answer: (result: unknown) => void
}

/** One press of the back key: a page, or an overlay on it. Plain, so that the browser keeps it over a reload. */
export interface Layer {
  readonly key: string
  readonly location: string
  readonly keptArgs: unknown
  /** A page with a location: it can be opened anew. */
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
  /** The layers are other ones now. */
  follow(): void
  stepBack(): void
}
