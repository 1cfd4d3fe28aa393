import type { Page } from '@/core/router'
import { stack } from '@/core/router/router'

/**
 * The page on top. None while the app starts: the launch page gives way by itself and would take with it what was
 * opened over it.
 */
export function findSteadyPage(): Page | undefined {
  const top = stack.pages.get().findLast((page) => !page.leaving)
  return top && !['', '/'].includes(top.location) ? top.life : undefined
}
