import type { ReactNode } from 'react'
import type { AppTarget } from './screens'

/** What a route entry's builder reads: the location and what was handed over with it. */
export interface RouteState<Args = unknown> {
  /** Without the query. */
  readonly path: string
  readonly query: Readonly<Record<string, string>>
  /** The named segments of the pattern. */
  readonly params: Readonly<Record<string, string>>
  /** Any live value. After a reload only its plain part is left: a short text, a number, or the fields that are one. */
  readonly args: Args
  readonly pageKey: string
}

/** A set of tokens: the app's own dark one, or the simulated phone's, which turns with the phone's day and night. */
export type Look = 'dark' | 'phone'

/** How a page comes and goes; see `motion.ts`. */
export type Presentation = 'standard' | 'call' | 'instant' | 'guide' | 'plain' | 'fade'

export interface RouteEntry {
  readonly pattern: string
  /** Said by screen readers when the page opens. */
  readonly title?: string
  readonly presentation: Presentation
  /** Leads on to another location and shows no page of its own. */
  readonly redirect?: string
  /** Opened by its address alone, such a page would have nothing to show: the one below it comes back, or "/". */
  readonly needsArgs?: boolean
  /** What it is given doesn't outlive a reload. */
  readonly forgetsArgs?: boolean
  /** The set of tokens that the page and its sheets are drawn with; none is the app's own dark look. */
  readonly look?: Look
  readonly build?: (state: RouteState) => ReactNode
  /** Loads what the page needs before anybody opens it. */
  readonly prepare?: () => void
}

/** Answers whether the page (or overlay) may be left; it may ask the user first. */
export type BackGuard = () => boolean | Promise<boolean>

/** A page's life on the stack. It goes on while the page is covered and ends when the page is closed. */
export interface Page {
  readonly key: string
  /** Path and query; a page without a location has that of the page below it. */
  readonly location: string
  readonly alive: boolean
  /** Whether no other page lies above. A sheet or dialog on the page doesn't count. */
  isCurrent(): boolean
  /** Runs once when the page is closed, at once if it already is; answers the way to take it back. */
  onClose(listener: () => void): () => void
  /**
   * To be asked after every wait: `const isLatest = page.latest('list')`, then `if (!isLatest()) return`. True while
   * the page lives and `latest` has not been called again with the same name.
   */
  latest(name?: string): () => boolean
  /** Asked before back leaves the page, the newest first. In a component, use `useBackGuard`. */
  onBack(guard: BackGuard): () => void
  /** What the page shows now has a location of its own: a reload opens that. */
  moveTo(location: string): void
  /** Closes this very page, wherever it lies, and answers its opener. */
  close(result?: unknown): void
}

/** What an overlay (a sheet, a dialog) gets to draw itself. */
export interface Overlay<R = unknown> {
  readonly key: string
  /** Closed, and playing its way out. */
  readonly leaving: boolean
  /** Answers the opener at once; the view then plays its way out and calls `gone`. */
  close(result?: R): void
  /** The way out has ended: the overlay may be taken away. */
  gone(): void
}

export interface OverlayOptions {
  /** Whether the back key may close it (default true). */
  readonly dismissible?: boolean
}

export interface PageOptions {
  /** Rises from below in place of coming from the right. */
  readonly fullScreen?: boolean
  /** As in a `RouteEntry`: for a page that belongs to the simulated phone. */
  readonly look?: Look
  /** A frame on it takes steps of its own in the tab's history. */
  readonly hasSteps?: boolean
}

/** What opens pages. Locations and what they are given are checked against the app's route table. */
export interface Router<Target extends unknown[] = AppTarget> {
  /** Opens a location. Answers what the page was closed with, undefined when it was left otherwise. */
  push<R = unknown>(...target: Target): Promise<R | undefined>
  /** Swaps the top page; whoever opened the old one gets the new one's answer. */
  replace(...target: Target): void
  /** Opens a location; what the top page shows already begins anew in its own place, and isn't covered by itself. */
  show(...target: Target): void
  /** Drops the whole stack with all overlays, answering every opener undefined, and opens this location. */
  go(...target: Target): void
  /** The same, but the top page fades away over the new one, which is drawn meanwhile. */
  fadeTo(...target: Target): void
  /** Loads a page's code ahead. A failure is no matter: the page asks again when it opens. */
  prepare(location: Target[0]): void
  /** Whether a page lies below the top one, be it one from before a reload. */
  canPop(): boolean
  /** Closes the top page without asking its guards. The last page gives way to the start of the app. */
  pop(result?: unknown): void
  /** What the back key and a page's back button do: the top overlay first, then the guards, then `pop`. */
  back(): Promise<void>
  /** One step in the tab's history, as the phone's back key takes it: for a page whose frame has steps of its own there. */
  stepBack(): void
  /** Opens a page that has no location. */
  pushPage<R = unknown>(view: ReactNode, options?: PageOptions): Promise<R | undefined>
  /** Puts an overlay on the top page. It goes with its page. Undefined at once when there is no page yet. */
  present<R = unknown>(render: (overlay: Overlay<R>) => ReactNode, options?: OverlayOptions): Promise<R | undefined>
}
