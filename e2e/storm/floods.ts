import type { Page } from 'playwright'

const MOST = 10
const WITHIN_MS = 5000

function countOften(tell: (what: string) => void) {
  const times = new Map<string, number[]>()
  return (what: string) => {
    const now = Date.now()
    const recent = [...(times.get(what) ?? []).filter((time) => now - time < WITHIN_MS), now]
    times.set(what, recent)
    if (recent.length === MOST + 1) tell(what)
  }
}

/**
 * Finds requests that a page repeats too often, also those that never reach the service, and pages that start again and
 * again. Each start counts by itself: it has to load the same as the last one.
 */
export function watchFloods(page: Page, tell: (what: string) => void) {
  const countStart = countOften(tell)
  let countRequest = countOften(tell)
  page.on('domcontentloaded', () => {
    countStart(`starts of ${new URL(page.url()).pathname}`)
    countRequest = countOften(tell)
  })
  page.on('request', (request) => {
    if (!['fetch', 'xhr'].includes(request.resourceType())) return
    const { pathname, search } = new URL(request.url())
    countRequest(`${request.method()} ${pathname}${search}`)
  })
}
