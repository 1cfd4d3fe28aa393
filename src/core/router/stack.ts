import type { ReactNode } from 'react'
import { type StateHolder, stateHolder } from '../holders'
import { keepArguments } from './keptArguments'
import { createMatcher, type RouteMatch } from './matchRoute'
import { createGuards, createPageLife, type Guards, type PageLife } from './pageLife'
import type { Overlay, Presentation, RouteEntry, Router } from './types'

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
  /** Empty for a page that was opened before any location. */
  readonly location: string
  /** What it is opened with again after a reload. */
  readonly keptArgs: unknown
  readonly title: string | undefined
  readonly presentation: Presentation
  readonly look: 'phone' | undefined
  readonly view: ReactNode
  readonly life: PageLife
  readonly overlays: readonly OverlayEntry[]
  /** Its way in has ended: what it hides need not be drawn. */
  readonly arrived: boolean
  /** Closed; drawn until its way out, or the way in of the page that takes its place, has ended. */
  readonly leaving: boolean
  readonly answer: (result: unknown) => void
}

/** One press of the back key: a page, or an overlay on it. */
export interface Layer {
  readonly key: string
  readonly pageKey: string
  readonly location: string
  readonly keptArgs: unknown
}

export interface Stack extends Router<[location: string, args?: unknown]> {
  readonly pages: StateHolder<readonly PageEntry[]>
  setRoutes(entries: readonly RouteEntry[], missing: RouteEntry): void
  hasRoutes(): boolean
  /** False for a page that needs what it was given and hasn't got it any more. */
  canReopen(location: string, keptArgs?: unknown): boolean
  /**
   * Opens what stands in the address bar, without a transition. Only after a reload there may be an argument; what
   * can't be reopened starts at "/". Before there are routes it does nothing: what is shown then (the consent
   * page) can't be left this way.
   */
  openAddress(location: string, keptArgs?: unknown): void
  /**
   * Handles a press of the back key; false when nothing is left to close. `isShown` when the browser has already moved the
   * page away, as an iPhone does under a finger that swipes from the edge: then it isn't moved a second time.
   */
  pressBack(isShown?: boolean): Promise<boolean>
  /** While something covers the whole app, back does nothing. */
  holdBack(isHeld: boolean): void
  /** What the browser's history mirrors, from the bottom up. */
  layers(): readonly Layer[]
  onLayers(listener: () => void): void
  /**
   * The way to what was opened below the last page before a reload; it answers whether that comes back, or nothing when
   * there is none.
   */
  onBottomLeft(stepBelow: () => Promise<boolean> | undefined): void
  /** The view tells that a page's way in or out has ended. */
  settle(key: string): void
}

/** An overlay whose view never tells that it is gone is taken away after this time. */
const LONGEST_WAY_OUT_MS = 1_000

let count = 0
const newKey = () => `${Date.now().toString(36)}-${++count}`

export function createStack(): Stack {
  const pages = stateHolder<readonly PageEntry[]>([])
  const missing: RouteEntry = { pattern: '*', presentation: 'plain' }
  let match: (location: string) => RouteMatch = createMatcher([], missing)
  let isRouted = false
  let tellLayers = () => {}
  let stepBelow: () => Promise<boolean> | undefined = () => undefined
  /** The last page while it makes way for what was opened before a reload. */
  let left: string | undefined
  let isBackHeld = false
  const live = () => pages.get().filter((entry) => !entry.leaving)
  const top = () => live().at(-1)

  function change(next: readonly PageEntry[]) {
    pages.set(next)
    tellLayers()
  }

  function makeEntry(
    part: Pick<PageEntry, 'key' | 'location' | 'keptArgs' | 'title' | 'presentation' | 'look' | 'view'>,
  ): PageEntry {
    const life = createPageLife(part.key, part.location, {
      isTop: (key) => top()?.key === key,
      close: closePage,
      changed: () => tellLayers(),
    })
    return { ...part, life, overlays: [], arrived: false, leaving: false, answer: () => {} }
  }

  function openLocation({ entry, location, state }: RouteMatch, args: unknown): PageEntry {
    const key = newKey()
    const { title, presentation, look } = entry
    const view = entry.build?.({ ...state, args, pageKey: key })
    const keptArgs = entry.forgetsArgs ? undefined : keepArguments(args)
    return makeEntry({ key, location, keptArgs, title, presentation, look, view })
  }

  /** Ends pages for good: overlays and openers get their answers, the page's holders stop. */
  function endPages(ended: readonly PageEntry[], answerOf: (entry: PageEntry) => unknown) {
    for (const entry of ended) {
      for (const overlay of entry.overlays) overlay.answer(undefined)
      entry.life.end()
      entry.answer(answerOf(entry))
    }
  }

  /** Takes live pages off the stack; of these, only the top one is still seen on its way out. */
  function withoutPages(gone: readonly PageEntry[]): PageEntry[] {
    const last = top()
    return pages.get().flatMap((entry) => {
      if (!gone.includes(entry)) return [entry]
      return entry === last ? [{ ...entry, leaving: true }] : []
    })
  }

  function closePage(key: string, result: unknown) {
    const entry = live().find((page) => page.key === key)
    if (!entry) return
    if (live().length === 1) return void leaveBottom(entry)
    change(withoutPages([entry]))
    endPages([entry], () => result)
  }

  async function leaveBottom({ key, location }: PageEntry) {
    if (location === '/' || left === key) return
    const step = stepBelow()
    left = key
    if (step && (await step)) return
    left = undefined
    if (top()?.key === key) router.go('/')
  }

  function changeOverlays(pageKey: string, edit: (overlays: readonly OverlayEntry[]) => readonly OverlayEntry[]) {
    change(pages.get().map((page) => (page.key === pageKey ? { ...page, overlays: edit(page.overlays) } : page)))
  }

  const open = <R>(entry: PageEntry) =>
    new Promise<R | undefined>((resolve) => {
      change([...pages.get(), { ...entry, answer: (result) => resolve(result as R | undefined) }])
    })

  const router: Stack = {
    pages,
    push: (location: string, args?: unknown) => open(openLocation(match(location), args)),
    replace(location: string, args?: unknown) {
      const old = top()
      const next = openLocation(match(location), args)
      if (!old) return change([next])
      change([...withoutPages([old]), { ...next, answer: old.answer }])
      endPages([{ ...old, answer: () => {} }], () => undefined)
    },
    go(location: string, args?: unknown) {
      const old = live()
      change([...withoutPages(old), openLocation(match(location), args)])
      endPages(old.toReversed(), () => undefined)
    },
    fadeTo(location, args) {
      const old = live()
      const next = { ...openLocation(match(location), args), arrived: true }
      change([next, ...old.slice(-1).map((last) => ({ ...last, presentation: 'fade' as const, leaving: true }))])
      endPages(old.toReversed(), () => undefined)
    },
    prepare: (location) => match(location).entry.prepare?.(),
    canPop: () => live().length > 1,
    pop(result) {
      const entry = top()
      if (entry) closePage(entry.key, result)
    },
    async back() {
      if (!(await router.pressBack())) router.pop()
    },
    pushPage: (view, options = {}) =>
      open(
        makeEntry({
          key: newKey(),
          location: top()?.life.location ?? '',
          keptArgs: top()?.keptArgs,
          title: undefined,
          presentation: options.fullScreen ? 'guide' : 'standard',
          look: options.look,
          view,
        }),
      ),
    present<R>(render: (overlay: Overlay<R>) => ReactNode, options: { dismissible?: boolean } = {}) {
      const page = top()
      if (!page) return Promise.resolve(undefined)
      return new Promise<R | undefined>((resolve) => {
        const key = newKey()
        const gone = () => changeOverlays(page.key, (all) => all.filter((other) => other.key !== key))
        const close = (result?: R) => {
          const known = pages.get().find((entry) => entry.key === page.key)
          if (!known?.overlays.some((other) => other.key === key && !other.overlay.leaving)) return
          changeOverlays(page.key, (all) =>
            all.map((other) =>
              other.key === key ? { ...other, overlay: { ...other.overlay, leaving: true } } : other,
            ),
          )
          setTimeout(gone, LONGEST_WAY_OUT_MS)
          resolve(result)
        }
        const entry: OverlayEntry = {
          key,
          overlay: { key, leaving: false, close: close as Overlay['close'], gone },
          render: render as OverlayEntry['render'],
          dismissible: options.dismissible ?? true,
          guards: createGuards(),
          answer: (result) => resolve(result as R | undefined),
        }
        changeOverlays(page.key, (all) => [...all, entry])
      })
    },
    setRoutes(entries, fallback) {
      match = createMatcher(entries, fallback)
      isRouted = true
    },
    hasRoutes: () => isRouted,
    canReopen: (location, keptArgs) => keptArgs !== undefined || !match(location).entry.needsArgs,
    openAddress(location, keptArgs) {
      if (!isRouted) return tellLayers()
      if (router.canReopen(location, keptArgs)) router.go(match(location).location, keptArgs)
      else router.go('/')
      router.settle(top()?.key ?? '')
    },
    holdBack(isHeld) {
      isBackHeld = isHeld
      tellLayers()
    },
    async pressBack(isShown) {
      const page = top()
      if (!page) return false
      if (isBackHeld) return true
      const overlay = page.overlays.findLast((other) => !other.overlay.leaving)
      if (overlay) {
        if (overlay.dismissible && (await overlay.guards.ask())) overlay.overlay.close()
        return true
      }
      if (!(await page.life.guards.ask())) return true
      // The guard may have taken its time: what lies on top now was not asked.
      const now = top()
      if (now?.key !== page.key || now.overlays.some((other) => !other.overlay.leaving)) return true
      if (live().length === 1) return false
      if (isShown) pages.set(pages.get().map((entry) => (entry === now ? { ...now, presentation: 'instant' } : entry)))
      router.pop()
      return true
    },
    layers: () => {
      const entries = live()
      const layers = entries.flatMap(({ key, life, keptArgs, overlays }) => {
        const page = { key, pageKey: key, location: life.location, keptArgs }
        return [
          page,
          ...overlays.filter(({ overlay }) => !overlay.leaving).map((other) => ({ ...page, key: other.key })),
        ]
      })
      const [first] = entries
      const [bottom] = layers
      // The last page has nothing below it, yet its guards want to hear of the back key.
      if (first && bottom && layers.length === 1 && (first.life.guards.size > 0 || isBackHeld))
        layers.push({ ...bottom, key: `${first.key}:back` })
      return layers
    },
    onLayers(listener) {
      tellLayers = listener
    },
    onBottomLeft(listener) {
      stepBelow = listener
    },
    settle(key) {
      const all = pages.get()
      const at = all.findIndex((entry) => entry.key === key)
      if (at < 0) return
      pages.set(
        all
          .filter((entry, i) => !entry.leaving || i > at)
          .map((entry) => (entry.key === key ? { ...entry, arrived: true } : entry)),
      )
    },
  }
  return router
}
