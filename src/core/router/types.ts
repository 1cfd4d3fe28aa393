import type { ReactNode } from 'react'
import type { AppTarget } from './screens'

/** What the screen of a route is built from: its location and argument. */
export interface RouteState<Args = unknown> {
  /** Without the query. */
  readonly path: string
  readonly query: Readonly<Record<string, string>>
  /** The named segments of the pattern. */
  readonly params: Readonly<Record<string, string>>
  /**
   * Any value. After a reload only its plain part is left: a short text, a number, or an object's fields of these
   * kinds.
   */
  readonly args: Args
  readonly pageKey: string
}

/**
 * A set of design tokens: the app's own dark one, or that of the simulated phone, which has a day and a night version.
 */
export type Look = 'dark' | 'phone'

/** How a page comes and goes; see `motion.ts`. */
export type Presentation = 'standard' | 'call' | 'instant' | 'guide' | 'plain' | 'fade'

export interface RouteEntry {
  readonly pattern: string
  /** Said by screen readers when the page opens. */
  readonly title?: string
  readonly presentation: Presentation
  /** Opens another location instead. */
  readonly redirect?: string
  /**
   * The page has nothing to show without an argument. Opened by its address alone, it is replaced by the page below it,
   * or by "/".
   */
  readonly needsArgs?: boolean
  /** Its argument isn't kept across a reload. */
  readonly forgetsArgs?: boolean
  /** The set of tokens that the page and its sheets are drawn with; none is the app's own dark look. */
  readonly look?: Look
  readonly build?: (state: RouteState) => ReactNode
  /** Loads what the page needs before anybody opens it. */
  readonly prepare?: () => void
}

/** Returns whether the page or overlay may be left. It may ask the user first. */
export type BackGuard = () => boolean | Promise<boolean>

/** A page on the stack. It lives on while other pages cover it, until it is closed. */
export interface Page {
  readonly key: string
  /** Path and query. A page without a location of its own has that of the page below. */
  readonly location: string
  readonly alive: boolean
  /** Whether no other page is above it. Sheets and dialogs don't count. */
  isCurrent(): boolean
  /**
   * Calls the listener once when the page is closed, or at once if it already is. Returns a function that removes it.
   */
  onClose(listener: () => void): () => void
  /**
   * To be checked after every wait: `const isLatest = page.latest('list')`, then `if (!isLatest()) return`. True while
   * the page lives and `latest` has not been called again with the same name.
   */
  latest(name?: string): () => boolean
  /** Adds a question to ask before the back key leaves the page. In a component, use `useBackGuard`. */
  onBack(guard: BackGuard): () => void
  /** Changes the page's location, because it shows something else now. A reload opens the new one. */
  moveTo(location: string): void
  /** Closes this page, also when others are above it. The opener gets the result. */
  close(result?: unknown): void
}

/** What the view of an overlay (a sheet or dialog) receives. */
export interface Overlay<R = unknown> {
  readonly key: string
  /** Closed, but its closing animation is still playing. */
  readonly leaving: boolean
  /** The opener gets the result at once. The view then plays its closing animation and calls `gone`. */
  close(result?: R): void
  /** The closing animation has ended: the overlay is removed. */
  gone(): void
}

export interface OverlayOptions {
  /** Whether the back key may close it (default true). */
  readonly dismissible?: boolean
}

export interface PageOptions {
  /** The page slides in from below instead of from the right. */
  readonly fullScreen?: boolean
  /** As in a `RouteEntry`: for a page that belongs to the simulated phone. */
  readonly look?: Look
  /** The page has a frame that adds entries to the tab's history. */
  readonly hasSteps?: boolean
}

/** Opens and closes pages. Locations and arguments are checked against the app's route table. */
export interface Router<Target extends unknown[] = AppTarget> {
  /** Opens a location. Resolves to the page's result, or to undefined when it was left without one. */
  push<R = unknown>(...target: Target): Promise<R | undefined>
  /** Replaces the top page. The old page's opener gets the new page's result. */
  replace(...target: Target): void
  /** Opens a location. If the top page already shows the same, it is replaced instead of covered. */
  show(...target: Target): void
  /** Closes all pages and overlays, whose openers get undefined, and opens this location. */
  go(...target: Target): void
  /** The same, but the old page fades out over the new one. */
  fadeTo(...target: Target): void
  /** Loads a page's code in advance. If that fails, it is loaded when the page opens. */
  prepare(location: Target[0]): void
  /** Whether there is a page below the top one, including pages from before a reload. */
  canPop(): boolean
  /** Closes the top page without asking its guards. If it is the last one, "/" opens. */
  pop(result?: unknown): void
  /**
   * What the back key and a page's back button do: closes the top overlay, or else the page, after asking the guards.
   */
  back(): Promise<void>
  /**
   * One step back in the tab's history, like the phone's back key. For a page with a frame that adds entries of its
   * own.
   */
  stepBack(): void
  /** Opens a page that has no location. */
  pushPage<R = unknown>(view: ReactNode, options?: PageOptions): Promise<R | undefined>
  /**
   * Opens an overlay on the top page, and closes it together with that page. Resolves to undefined at once when there
   * is no page yet.
   */
  present<R = unknown>(render: (overlay: Overlay<R>) => ReactNode, options?: OverlayOptions): Promise<R | undefined>
}
