import type { Page } from '@/core/router'
import { stack } from '@/core/router/router'

const topPage = () => stack.pages.get().findLast((page) => !page.leaving)

/** They lead into the app and then give way to it, with all that was opened over them. */
const ON_THE_WAY_IN = ['', '/', '/loginPage', '/guide']

/** The page on top; none while the user is only on the way into the app, or still sees that fade away. */
export function findSteadyPage(): Page | undefined {
  const isOnTheWayIn = stack.pages.get().some(({ location }) => ON_THE_WAY_IN.includes(location))
  return isOnTheWayIn ? undefined : topPage()?.life
}

/** What was opened there without a location of its own, as an activity is, has its location but isn't it. */
const isHomeOnTop = () => topPage()?.pattern === '/home'

/** Whether the user has something open on the page on top. */
export const hasOpened = (): boolean => topPage()?.overlays.some(({ overlay }) => !overlay.leaving) === true

let visits = 0

/** Which visit to the home page this is, while the user only looks around there. */
export function findQuietVisit(): number | undefined {
  const isTyping = document.activeElement?.matches('input, textarea, [contenteditable]')
  return isHomeOnTop() && !hasOpened() && !isTyping ? visits : undefined
}

/** So long the way back to the home page takes, or a tap that leaves a field for something else. */
const SETTLED_MS = 400

/** Counts the visits to the home page, and calls when the user may have come to rest, there or elsewhere. */
export function watchQuiet(listener: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let wasHome = isHomeOnTop()
  const wait = () => {
    clearTimeout(timer)
    timer = setTimeout(listener, SETTLED_MS)
  }
  stack.pages.watch(() => {
    const isHome = isHomeOnTop()
    if (isHome && !wasHome) visits++
    wasHome = isHome
    wait()
  })
  document.addEventListener('focusout', wait)
}
