import { isValidElement, type ReactNode } from 'react'
import { type StateHolder, stateHolder } from '../holders'
import { type Layer, layersOf, newKey, type PageEntry, type TabHistory } from './entries'
import { keepArguments } from './keptArguments'
import { createMatcher, type RouteMatch } from './matchRoute'
import { openOverlay } from './overlays'
import { createPageLife } from './pageLife'
import type { RouteEntry, Router } from './types'

export interface Stack extends Router<[location: string, args?: unknown]> {
  readonly pages: StateHolder<readonly PageEntry[]>
  setRoutes(entries: readonly RouteEntry[], missing: RouteEntry): void
  /**
   * Opens a location without an animation, or "/" if it needs an argument that only another page can give. Does nothing
   * before `setRoutes`: the consent page, which is shown then, can't be left this way.
   */
  openAddress(location: string): void
  /**
   * Takes over the layers from before a reload. They lie below all other pages, and a page among them opens again when
   * it comes to the top.
   */
  inherit(layers: readonly Layer[]): void
  /** Opens the topmost of these pages again; false when none can be opened. */
  reopen(): boolean
  /**
   * Handles a press of the back key; false when nothing is left to close. `isShown` is true when the browser has
   * already moved the page away, as iPhones do for a swipe from the edge: then it closes without an animation.
   */
  pressBack(isShown?: boolean): Promise<boolean>
  /** Switches the back key off while something covers the whole app. */
  holdBack(isHeld: boolean): void
  /** What the browser's history mirrors, from the bottom up. */
  layers(): readonly Layer[]
  mirrorIn(tab: TabHistory): void
  /** Called by the view when a page's opening or closing animation has ended. */
  settle(key: string): void
}

/** Whether two screens have the same props. Objects that can't be kept are ignored. */
const isSameView = (one: ReactNode, other: ReactNode) =>
  isValidElement(one) &&
  isValidElement(other) &&
  one.type === other.type &&
  JSON.stringify(keepArguments(one.props)) === JSON.stringify(keepArguments(other.props))

export function createStack(): Stack {
  const pages = stateHolder<readonly PageEntry[]>([])
  const missing: RouteEntry = { pattern: '*', presentation: 'plain' }
  let match: (location: string) => RouteMatch = createMatcher([], missing)
  let isRouted = false
  /** Layers from before a reload, below all others. */
  let inherited: readonly Layer[] = []
  let tab: TabHistory = { follow() {}, stepBack() {} }
  let isBackHeld = false
  const live = () => pages.get().filter((entry) => !entry.leaving)
  const top = () => live().at(-1)

  function change(next: readonly PageEntry[]) {
    pages.set(next)
    tab.follow()
  }

  function makeEntry(part: Omit<PageEntry, 'life' | 'overlays' | 'arrived' | 'leaving' | 'answer'>): PageEntry {
    const life = createPageLife(part.key, part.location, {
      isTop: (key) => top()?.key === key,
      close: closePage,
      changed: () => tab.follow(),
    })
    return { ...part, life, overlays: [], arrived: false, leaving: false, answer: () => {} }
  }

  function makePage(address: string, args: unknown, key = newKey()): PageEntry {
    const { entry, location, state } = match(address)
    const { pattern, title, presentation, look } = entry
    const view = entry.build?.({ ...state, args, pageKey: key })
    const keptArgs = entry.forgetsArgs ? undefined : keepArguments(args)
    return makeEntry({ key, pattern, location, keptArgs, title, presentation, look, view })
  }

  const canOpen = (location: string, args?: unknown) => args !== undefined || !match(location).entry.needsArgs

  /** Opens the topmost page from before a reload again. Pages whose argument is lost are skipped. */
  function takeInherited(): PageEntry | undefined {
    const index = inherited.findLastIndex(({ location, keptArgs }) => canOpen(location, keptArgs))
    const found = inherited[index]
    inherited = inherited.slice(0, Math.max(index, 0))
    return found && { ...makePage(found.location, found.keptArgs, found.key), arrived: true }
  }

  /** For a press of the back key before any page is open: the app then starts with the page below. */
  function skipInherited(): boolean {
    inherited = inherited.slice(0, -1)
    return inherited.length > 0
  }

  /** Ends pages: their overlays and openers get their results, and their holders stop. */
  function endPages(ended: readonly PageEntry[], answerOf: (entry: PageEntry) => unknown) {
    for (const entry of ended) {
      for (const overlay of entry.overlays) overlay.answer(undefined)
      entry.life.end()
      entry.answer(answerOf(entry))
    }
  }

  /** The pages without these. Only the top one stays for its closing animation. */
  function withoutPages(gone: readonly PageEntry[]): PageEntry[] {
    const last = top()
    return pages.get().flatMap((entry) => {
      if (!gone.includes(entry)) return [entry]
      return entry === last ? [{ ...entry, leaving: true }] : []
    })
  }

  function closePage(key: string, result: unknown) {
    const all = live()
    const index = all.findIndex((page) => page.key === key)
    const entry = all[index]
    if (!entry) return
    const woken = index === 0 && entry.location ? takeInherited() : undefined
    if (all.length === 1 && !woken) return void (entry.location !== '/' && router.go('/'))
    change([...(woken ? [woken] : []), ...withoutPages([entry])])
    endPages([entry], () => result)
    const opener = woken ?? all[index - 1]
    if (entry.pattern && result !== undefined) opener?.life.answers.tell(entry.pattern, result)
  }

  const open = <R>(entry: PageEntry) =>
    new Promise<R | undefined>((resolve) => {
      change([...pages.get(), { ...entry, answer: (result) => resolve(result as R | undefined) }])
    })

  function replaceTop(next: PageEntry) {
    const old = top()
    if (!old) return change([next])
    change([...withoutPages([old]), { ...next, answer: old.answer }])
    endPages([{ ...old, answer: () => {} }], () => undefined)
  }

  /** Replaces all pages by this one. */
  function startWith(entry: PageEntry) {
    const old = live()
    change([...withoutPages(old), entry])
    endPages(old.toReversed(), () => undefined)
  }

  const router: Stack = {
    pages,
    push: (location: string, args?: unknown) => open(makePage(location, args)),
    replace: (location: string, args?: unknown) => replaceTop(makePage(location, args)),
    show(location: string, args?: unknown) {
      const now = top()
      const next = makePage(location, args)
      // a page that has called `moveTo` no longer shows what it was opened with
      const isShown = now?.life.location === now?.location && isSameView(now?.view, next.view)
      if (isShown) replaceTop(next)
      else void open(next)
    },
    go(location: string, args?: unknown) {
      inherited = []
      startWith(makePage(location, args))
    },
    fadeTo(location, args) {
      inherited = []
      const old = live()
      const next = { ...makePage(location, args), arrived: true }
      change([next, ...old.slice(-1).map((last) => ({ ...last, presentation: 'fade' as const, leaving: true }))])
      endPages(old.toReversed(), () => undefined)
    },
    prepare: (location) => match(location).entry.prepare?.(),
    // also to pages from before a reload
    canPop: () => live().length + inherited.length > 1,
    pop(result) {
      const entry = top()
      if (entry) closePage(entry.key, result)
    },
    async back() {
      if (!(await router.pressBack())) router.pop()
    },
    stepBack: () => tab.stepBack(),
    pushPage: (view, options = {}) =>
      open(
        makeEntry({
          key: newKey(),
          pattern: undefined,
          location: top()?.life.location ?? '',
          keptArgs: top()?.keptArgs,
          title: undefined,
          presentation: options.fullScreen ? 'guide' : 'standard',
          look: options.look,
          hasSteps: options.hasSteps,
          view,
        }),
      ),
    present(render, options = {}) {
      const page = top()
      if (!page) return Promise.resolve(undefined)
      return openOverlay(render, options, (edit) =>
        change(
          pages.get().map((other) => (other.key === page.key ? { ...other, overlays: edit(other.overlays) } : other)),
        ),
      )
    },
    setRoutes(entries, fallback) {
      match = createMatcher(entries, fallback)
      isRouted = true
    },
    openAddress(location) {
      if (!isRouted) return
      router.go(canOpen(location) ? location : '/')
      router.settle(top()?.key ?? '')
    },
    inherit(layers) {
      inherited = layers.filter(({ isPage }) => isPage)
    },
    reopen() {
      const entry = takeInherited()
      if (!entry) return false
      startWith(entry)
      router.settle(entry.key)
      return true
    },
    holdBack(isHeld) {
      isBackHeld = isHeld
      tab.follow()
    },
    async pressBack(isShown) {
      const page = top()
      if (isBackHeld) return true
      if (!page) return skipInherited()
      const overlay = page.overlays.findLast((other) => !other.overlay.leaving)
      if (overlay) {
        if (overlay.dismissible && (await overlay.guards.ask())) overlay.overlay.close()
        return true
      }
      if (!(await page.life.guards.ask())) return true
      // while the guard was asking, another page or overlay may have come on top, whose guards weren't asked
      const now = top()
      if (now?.key !== page.key || now.overlays.some((other) => !other.overlay.leaving)) return true
      if (live().length === 1 && !now.location) return skipInherited()
      if (live().length === 1 && inherited.length === 0) return false
      if (isShown) pages.set(pages.get().map((entry) => (entry === now ? { ...now, presentation: 'instant' } : entry)))
      router.pop()
      return true
    },
    layers: () => {
      const entries = live()
      const layers = [...inherited, ...layersOf(entries)]
      const [first] = entries
      const [bottom] = layers
      // The last page gets an extra layer if it has guards: without one the browser would leave the app, and they would
      // never be asked.
      if (first && bottom && layers.length === 1 && (first.life.guards.size > 0 || isBackHeld))
        layers.push({ ...bottom, key: `${first.key}:back`, isPage: false })
      return layers
    },
    mirrorIn(history) {
      tab = history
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
