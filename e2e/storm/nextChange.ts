import type { Page, Route } from 'playwright'

/** Requests of the session never fail, because nothing could be tested without one. */
const SESSION = /^\/(login|auth)\//
/** How long the network is gone after an answer was lost. */
const BREAK_MS = 4000

const isChange = (route: Route) =>
  route.request().method() !== 'GET' && !SESSION.test(new URL(route.request().url()).pathname)

const isFromScript = (route: Route) => ['fetch', 'xhr'].includes(route.request().resourceType())

/*
 * Faults for the next request with which a page changes something. Random faults hardly ever hit exactly that one. Both
 * functions return a function that ends the fault.
 */

/** The service refuses the next change. */
export async function refuseNextChange(page: Page): Promise<() => Promise<void>> {
  let isDone = false
  const refuse = (route: Route) => {
    if (isDone || !isChange(route)) return route.fallback()
    isDone = true
    return route.fulfill({ json: { code: 400, message: '这次不行', data: null } })
  }
  await page.route('**/*', refuse)
  return () => page.unroute('**/*', refuse)
}

/** The service carries out the next change, but then the network breaks for some seconds, and the answer is lost. */
export async function loseNextAnswer(page: Page): Promise<() => Promise<void>> {
  let lostAt = 0
  const lose = async (route: Route) => {
    if (lostAt > 0) return Date.now() - lostAt < BREAK_MS && isFromScript(route) ? route.abort() : route.fallback()
    if (!isChange(route)) return route.fallback()
    lostAt = Date.now()
    await route.fetch().catch(() => {})
    return route.abort()
  }
  await page.route('**/*', lose)
  return () => page.unroute('**/*', lose)
}
