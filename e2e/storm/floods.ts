import type { Request } from 'playwright'

const MOST = 10
const WITHIN_MS = 5000

/** Finds requests that are repeated too often, also those that never reach the service. */
export function watchFloods(tell: (what: string) => void) {
  const times = new Map<string, number[]>()
  return (request: Request) => {
    if (!['fetch', 'xhr'].includes(request.resourceType())) return
    const { pathname, search } = new URL(request.url())
    const what = `${request.method()} ${pathname}${search}`
    const now = Date.now()
    const recent = [...(times.get(what) ?? []).filter((time) => now - time < WITHIN_MS), now]
    times.set(what, recent)
    if (recent.length === MOST + 1) tell(what)
  }
}
