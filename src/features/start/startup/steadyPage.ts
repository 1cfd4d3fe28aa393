import type { Page } from '@/core/router'
import { stack } from '@/core/router/router'

/** They lead into the app and then give way to it, with all that was opened over them. */
const ON_THE_WAY_IN = ['', '/', '/loginPage', '/guide']

/** The page on top; none while the user is only on the way into the app. */
export function findSteadyPage(): Page | undefined {
  const top = stack.pages.get().findLast((page) => !page.leaving)
  return top && !ON_THE_WAY_IN.includes(top.location) ? top.life : undefined
}
