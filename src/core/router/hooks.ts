import { createContext, useContext, useEffect, useLayoutEffect, useRef, useState, useSyncExternalStore } from 'react'
import type { PageScope as Scope } from './pageLife'
import { stack } from './router'
import type { AppTarget } from './screens'
import type { BackGuard, Page } from './types'

/** The page that a component belongs to. */
export const PageScope = createContext<Scope | undefined>(undefined)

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

/**
 * Hears what a page that was opened from this one is closed with, such as a picture for a form. Whoever awaits `push`
 * instead is gone after a reload, and the answer with them. It waits while `isReady` is false: a form first takes back what
 * was written in it.
 */
export function useAnswer<R>(location: AppTarget[0], take: (answer: R) => void, isReady = true) {
  const { answers } = useScope()
  const newest = useRef(take)
  useLayoutEffect(() => {
    newest.current = take
  })
  useEffect(
    () => (isReady ? answers.hear(location, (answer) => newest.current(answer as R)) : undefined),
    [answers, location, isReady],
  )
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
