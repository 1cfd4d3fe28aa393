import type { Page } from '@/core/router'
import { stack } from '@/core/router/router'

const topPage = () => stack.pages.get().findLast((page) => !page.leaving)

/**
 * Pages that lead into the app. Once the user has entered it, they are closed, and so is everything that was opened
 * above them.
 */
const ON_THE_WAY_IN = ['', '/', '/loginPage', '/guide']

/**
 * Returns the page on top. Returns undefined until the user has entered the app and the pages that lead into it have
 * faded out.
 */
export function findSteadyPage(): Page | undefined {
  const isOnTheWayIn = stack.pages.get().some(({ location }) => ON_THE_WAY_IN.includes(location))
  return isOnTheWayIn ? undefined : topPage()?.life
}

/** Checks the pattern, because a page without a location of its own has the location of the page below it. */
const isHomeOnTop = () => topPage()?.pattern === '/home'

/** Whether a sheet or dialog is open on the page on top. */
const hasOpened = (): boolean => topPage()?.overlays.some(({ overlay }) => !overlay.leaving) === true

const isInField = () => document.activeElement?.matches('input, textarea, [contenteditable]') === true

/** After this pause, a dialog no longer tears the user out of a word, or is answered by a tap meant for the keyboard. */
const WRITING_PAUSE_MS = 3_000
let isWriting = false

export const isUserWriting = (): boolean => isWriting && isInField()

/** Whether even a dialog that must be answered has to wait. */
export const isUserBusy = (): boolean => hasOpened() || isUserWriting()

let visits = 0

/**
 * Returns the number of the current visit to the home page, or undefined while the user is elsewhere, is typing or has
 * something open.
 */
export function findQuietVisit(): number | undefined {
  return isHomeOnTop() && !hasOpened() && !isInField() ? visits : undefined
}

/** Enough time for the animation back to the home page, and for a tap that moves the focus out of a field. */
const SETTLED_MS = 400

/**
 * Counts the visits to the home page, and calls `listener` a moment after the user has changed the page, left a
 * field or paused while writing.
 */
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
  let pause: ReturnType<typeof setTimeout> | undefined
  document.addEventListener('input', () => {
    isWriting = true
    clearTimeout(pause)
    pause = setTimeout(() => {
      isWriting = false
      listener()
    }, WRITING_PAUSE_MS)
  })
}
