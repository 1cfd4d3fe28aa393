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
 * Asks before the back key leaves the page or closes the sheet. The guard returns true to allow that and false to stay.
 * It may also do something else instead, such as closing a drawer, and return false.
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
 * Receives the result of a page that was opened from this one, such as a picture for a form. Use it instead of awaiting
 * `router.push` where the result must survive a reload. Set `isReady` to false while a form is still restoring its own
 * content.
 */
export function usePageResult<R>(location: AppTarget[0], take: (answer: R) => void, isReady = true) {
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

/** Whether the page is on top. For things that only matter while it is visible. */
export function useIsCurrent(): boolean {
  const page = usePage()
  return useSyncExternalStore(stack.pages.watch, page.isCurrent, page.isCurrent)
}

/**
 * Makes a holder that lives as long as the page is on the stack, also while other pages cover it. What it starts must
 * be ended with `page.onClose`.
 */
export function usePageHolder<H>(make: (page: Page) => H): H {
  const page = usePage()
  const [holder] = useState(() => make(page))
  return holder
}

const memories = new WeakMap<Page, Map<(page: Page) => unknown, unknown>>()

/**
 * Like `usePageHolder`, for a part of the page that is mounted again each time it is chosen, such as a tab: the same
 * function gets the holder that it made the first time.
 */
export function usePageMemory<H>(make: (page: Page) => H): H {
  const page = usePage()
  const memory = memories.get(page) ?? new Map()
  memories.set(page, memory)
  if (!memory.has(make)) memory.set(make, make(page))
  return memory.get(make)
}
