import type { Locator, Page, Request } from 'playwright'
import { asJsonObject, type JsonObject, readObjectList } from '@/core/json'
import { refuseNextChange } from './nextChange'
import type { Person } from './person'
import { wordsIn } from './words'

/** The time that a page needs to send a change, or to undo a refused one. */
const MOMENT_MS = 300
/** Longer than the app waits for any of these answers. */
const PATIENCE_MS = 40_000

/** The unanswered requests of each page. */
const running = new WeakMap<Page, Set<Request>>()

export function watchRequests(page: Page) {
  const requests = new Set<Request>()
  running.set(page, requests)
  page.on('request', (request) => void (['fetch', 'xhr'].includes(request.resourceType()) && requests.add(request)))
  page.on('requestfinished', (request) => void requests.delete(request))
  page.on('requestfailed', (request) => void requests.delete(request))
}

/** Returns what the service would answer to a GET request. Faults don't affect this. */
export async function lookUp({ service, userId }: Person, path: string, query = {}): Promise<JsonObject> {
  const route = service.routes.find((one) => one.method === 'GET' && one.path === path)
  const user = service.state.people.get(userId)
  if (!route || !user) throw new Error(`nobody can ask for ${path}`)
  const call = { user, userId, params: {}, query, body: {} } as Parameters<typeof route.handle>[0]
  return asJsonObject(await route.handle(call)) ?? {}
}

/** Finds an item by its id in the list of such an answer. */
export async function findIn(person: Person, path: string, id: number): Promise<JsonObject | undefined> {
  return readObjectList((await lookUp(person, path)).items, (item) => item).find((item) => item.id === id)
}

/** A page says that something was done, which must be true. */
export interface Claim {
  /** The element that says so: a message, or the new state itself. */
  readonly told: Locator
  /** Whether the service has stored it. */
  isTrue(): boolean | Promise<boolean>
}

/** The claim that a form was saved. It is true if the service has all words that are in the form's fields now. */
export async function claimSaved({ page }: Person, told: Locator, readHeld: () => readonly string[]): Promise<Claim> {
  const fields = await page.getByRole('textbox').evaluateAll((all) => all.map((field) => Object(field).value))
  const words = wordsIn(fields.join(' '))
  return { told, isTrue: () => words.every((one) => readHeld().some((text) => text.includes(one))) }
}

/**
 * Waits until the page says that something was done, and reports a fault if the service hasn't stored it. Throws an
 * error if the page says nothing, which is no fault while requests fail on purpose.
 */
export async function checkClaim({ page, tell }: Person, { told, isTrue }: Claim) {
  const requests = running.get(page) ?? new Set()
  await told.first().waitFor()
  if (await isTrue()) return
  await page.waitForTimeout(MOMENT_MS)
  // Some pages show a change before the service has confirmed it, so wait until their requests have ended.
  if ([...requests].some((request) => request.method() !== 'GET')) {
    for (const patience = Date.now() + PATIENCE_MS; requests.size > 0 && Date.now() < patience; )
      await page.waitForTimeout(MOMENT_MS)
    await page.waitForTimeout(MOMENT_MS)
  }
  if (!(await isTrue()) && (await told.first().isVisible()))
    tell(`the service doesn't hold what the page says: ${told}`)
}

/**
 * Taps a button that changes something, and checks what the page then says. Some of the changes are refused on purpose:
 * without that, a page that always says "saved" would mostly be right.
 */
export async function tapAndCheck(
  person: Person,
  button: Locator,
  claim: Claim,
  options: Parameters<Locator['click']>[0] = {},
) {
  const { page, chance, isSettling } = person
  // the message of an earlier tap says nothing about this one
  await claim.told.first().waitFor({ state: 'hidden' })
  const stopRefusing = !isSettling && chance.between(0, 3) < 1 ? await refuseNextChange(page) : undefined
  // waits for the message from the start: on a busy machine it may disappear before a later look
  const check = checkClaim(person, claim).catch((error) => {
    if (!stopRefusing) throw error
  })
  try {
    await Promise.all([check, button.click(options)])
  } finally {
    await stopRefusing?.()
  }
}
