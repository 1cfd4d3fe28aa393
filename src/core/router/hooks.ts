import { createContext, useContext, useEffect, useLayoutEffect, useRef, useState, useSyncExternalStore } from 'react'
import type { Guards } from './pageLife'
import { stack } from './router'
import type { BackGuard, Page } from './types'

/** The page that a component belongs to, and whose guards it adds to: the page's or those of an overlay on it. */
export const PageScope = createContext<{ page: Page; guards: Guards } | undefined>(undefined)

function useScope() {
  const scope = useContext(PageScope)
  if (!scope) throw new Error('used outside a page')
  return scope
}

export const usePage = (): Page => useScope().page

/**
 * Asks before back leaves the page or, in a sheet, closes the sheet. The guard answers true to let it go, false to
 * stay; it may do something else in place of leaving, such as closing a drawer of its own, and answer false.
 */
export function useBackGuard(guard: BackGuard) {
  const { guards } = useScope()
  const newest = useRef(guard)
  useLayoutEffect(() => {
    newest.current = guard
  })
  useEffect(() => guards.add(() => newest.current()), [guards])
}

/** Whether the page lies on top: for what only matters while it is seen. */
export function useIsCurrent(): boolean {
  const page = usePage()
  return useSyncExternalStore(stack.pages.watch, page.isCurrent, page.isCurrent)
}

/**
 * Makes a holder that lives as long as the page's entry on the stack, also while the page is covered. What it starts
 * it ends through `page.onClose`.
 */
export function usePageHolder<H>(make: (page: Page) => H): H {
  const page = usePage()
  const [holder] = useState(() => make(page))
  return holder
}

const memories = new WeakMap<Page, Map<(page: Page) => unknown, unknown>>()

/**
 * A holder of the page for a part that is built anew each time it is chosen, such as a tab: whoever comes with the same
 * function finds what it made the first time.
 */
export function usePageMemory<H>(make: (page: Page) => H): H {
  const page = usePage()
  const memory = memories.get(page) ?? new Map()
  memories.set(page, memory)
  if (!memory.has(make)) memory.set(make, make(page))
  return memory.get(make)
}
