import type { Page } from 'playwright'
import type { Fault } from '#service/http/faults'
import type { RunningService } from '#service/server'
import type { Chance } from '#service/world/chance'
import type { Person } from './person'

const TROUBLES: ((chance: Chance) => Omit<Fault, 'path'>)[] = [
  (chance) => ({ delay: chance.between(300, 5000) }),
  () => ({ refuse: { code: 500 } }),
  () => ({ refuse: { code: 503, status: 503 } }),
  () => ({ refuse: { code: 40201, message: '能量不足' } }),
  () => ({ loseAnswer: true }),
  () => ({ loseAnswer: true }),
  () => ({ gatewayStatus: 504 }),
  (chance) => ({ arrivesAfter: Math.round(chance.between(500, 7000)) }),
  (chance) => ({ cutAfter: Math.floor(chance.between(0, 8)) }),
]

/**
 * Adds a fault for one of the latest kinds of requests. Half of the time it is one that changes something, because
 * failed loading is less interesting.
 */
function spoilRequests({ faults, seen }: RunningService, chance: Chance): string {
  const recent = seen.slice(-100)
  const changes = recent.filter(({ method }) => method !== 'GET')
  const pathsOf = (requests: typeof recent) => [...new Set(requests.map(({ path }) => path))]
  const paths = pathsOf(chance.pick([true, false]) && changes.length > 0 ? changes : recent)
  if (paths.length === 0) return ''
  const trouble = chance.between(0, 20) < 1 ? { delay: Number.POSITIVE_INFINITY } : chance.pick(TROUBLES)(chance)
  const fault = { path: chance.pick(paths), times: Math.ceil(chance.between(0.1, 3)), ...trouble }
  faults.add(fault)
  return JSON.stringify(fault).replace('null', 'for ever')
}

/** Runs in the page: the app is hidden or shown again. */
const SHOW = (isShown: boolean) => `
  Object.defineProperty(document, 'visibilityState', { value: '${isShown ? 'visible' : 'hidden'}', configurable: true })
  document.dispatchEvent(new Event('visibilitychange'))`

export const showPage = (page: Page, isShown: boolean): Promise<unknown> => page.evaluate(SHOW(isShown)).catch(() => {})

/** Causes a random fault and returns its description. */
export async function causeFault(service: RunningService, people: readonly Person[], chance: Chance): Promise<string> {
  const kind = chance.between(0, 10)
  if (kind < 7) return spoilRequests(service, chance)
  if (kind < 7.5) {
    service.dropSockets()
    return 'sockets dropped'
  }
  const person = chance.pick(people)
  const wait = chance.between(500, 7000)
  if (kind < 9) {
    person.note(`— offline for ${wait} ms`)
    await person.context.setOffline(true)
    setTimeout(() => void person.context.setOffline(false).catch(() => {}), wait)
    return `${person.userId} offline`
  }
  person.note(`— hidden for ${wait} ms`)
  const { page } = person
  await showPage(page, false)
  setTimeout(() => void showPage(page, true), wait)
  return `${person.userId} hidden`
}
