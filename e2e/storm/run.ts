import type { Browser, Locator, Page } from 'playwright'
import type { SeenRequest } from '#service/http/requestLog'
import { startService } from '#service/server'
import { chanceOf } from '#service/world/chance'
import { watchRequests } from './claims'
import { explain } from './explain'
import { watchFloods } from './floods'
import { createPerson, type Finding, type Person, type StormPart } from './person'
import { watchStandstill } from './standstill'
import { type Feature, takeStock } from './stock'
import { followWords } from './trail'
import { causeFault } from './weather'
import { TooLate, within } from './within'

export interface StormOptions {
  /** Called for each person, because a single browser would render all their pages one after the other. */
  readonly openBrowser: () => Promise<Browser>
  /** Defines `kit` (`prepareDevice.ts`) in a page. */
  readonly prepareDeviceScript: string
  readonly minutes: number
  readonly people: number
  readonly seed: string
  /** The names of the features to test, separated by commas; by default all. */
  readonly only?: string
}

const parts = import.meta.glob<StormPart>('../*.storm.ts', { eager: true, import: 'default' })
const nameOf = (file: string) => file.replace(/^.*\/|\.storm\.ts$/g, '')

/** How long people wait for anything. A busy machine needs some of it. */
const PATIENCE_MS = 8000
/** The longest time for a move. */
const MOVE_SECONDS = 120
/** The longest time for checking one person's data at the end. */
const STOCK_SECONDS = 600
/** The number of requests between two faults. */
const REQUESTS_EACH = 20
/** Short sessions, so that they are renewed several times. */
const SESSION_SECONDS = 40

const pause = (milliseconds: number) => new Promise((done) => setTimeout(done, milliseconds))

/** Closes dialogs that open by themselves, because they cover everything else. */
async function answerDialogs(page: Page) {
  // a reload may close it first
  const answer = (button: Locator) => button.click().catch(() => {})
  const notice = page.getByTestId('system-notice')
  await page.addLocatorHandler(notice, () => answer(notice.getByRole('button', { name: '确认已阅读' })))
  const checkIn = page.getByRole('heading', { name: '今日签到' })
  await page.addLocatorHandler(checkIn, () => answer(page.getByText('稍后再说')))
  const ending = page.getByTestId('story-ending-continue')
  await page.addLocatorHandler(ending, () => answer(ending))
}

/** Taps the button to try again on pages that failed to load. Runs in each page. */
const TRY_AGAIN = `setInterval(() => {
  const button = document.querySelector('section[role=alert] button:enabled')
  const { x, y, width, height } = button?.getBoundingClientRect() ?? {}
  // not through an open sheet
  if (width > 0 && button.contains(document.elementFromPoint(x + width / 2, y + height / 2))) button.click()
}, 1500)`

/** Closes sheets that the last move has left open, because they cover everything else. */
async function closeSheets(page: Page) {
  const sheet = page.getByRole('dialog').last()
  for (let tries = 0; tries < 3 && (await sheet.isVisible()); tries++) {
    await sheet.press('Escape', { timeout: 1000 }).catch(() => {})
    await pause(300)
  }
}

/** Waits for the network before a page is opened, because the app can't start without it. */
function startOnline(page: Page) {
  const goto = page.goto.bind(page)
  page.goto = async (...where) => {
    for (let tries = 0; tries < 20 && !(await page.evaluate('navigator.onLine')); tries++) await pause(500)
    return goto(...where)
  }
}

export interface Tries {
  done: number
  /** The errors of failed tries. */
  readonly failures: string[]
}

/**
 * Lets several people use the app at the same time while requests fail. Returns the faults that were found, and how
 * much happened.
 */
export async function runStorm(options: StormOptions) {
  const { openBrowser, prepareDeviceScript, minutes, people: crowd, seed, only } = options
  const features = Object.entries(parts)
    .map(([file, part]) => ({ name: nameOf(file), part }))
    .filter(({ name }) => !only || only.split(',').includes(name))
  if (features.length === 0) throw new Error(`no part of the storm is called "${only}"`)
  const service = await startService({ accessSeconds: SESSION_SECONDS })
  const still = watchStandstill()
  const findings: Finding[] = []
  const tries = new Map<string, Tries>()
  let faults = 0

  async function openPhone(index: number) {
    const somebody = [...service.state.people.values()].filter(({ isBanned }) => !isBanned)[index]
    if (!somebody) throw new Error('there are not so many people')
    const userId = somebody.id
    // the account with this number gets no notices at the start
    somebody.phone = '13800000001'
    somebody.purse.book('energy', 5000, '风暴')
    const browser = await openBrowser()
    const context = await browser.newContext({
      baseURL: service.url,
      viewport: { width: 390, height: 844 },
      locale: 'zh-CN',
      hasTouch: true,
      isMobile: true,
    })
    context.setDefaultTimeout(PATIENCE_MS)
    context.setDefaultNavigationTimeout(30_000)
    context.on('page', (page) => void answerDialogs(page))
    await context.addInitScript(TRY_AGAIN)
    context.on('page', startOnline)
    context.on('page', watchRequests)
    context.on('page', (opened) => watchFloods(opened, (what) => person.tell(`flood: ${what}`)))
    const page = await context.newPage()
    const readDevice = (tab: Page) => tab.evaluate<[string, string][]>(`${prepareDeviceScript}; kit.readDevice()`)
    const { person, said } = createPerson({ userId, service, context, page, readDevice }, index, seed, findings)
    await followWords(context, person.note)
    context.on('weberror', (error) => person.tell(`uncaught error: ${error.error().message}`))
    for (const { part } of features) part.prepare?.(person)
    await page.goto('/__stand-in')
    await page.evaluate(`${prepareDeviceScript}; kit.prepareDevice(${JSON.stringify(service.signIn(userId))})`)
    await page.goto('/home')
    return { person, said, browser, used: new Set<Feature>() }
  }

  type Visitor = Awaited<ReturnType<typeof openPhone>>
  const now = () => Date.now() - still.lost()

  /** Opens the home page, even if the current page hangs. */
  const startAnew = ({ page }: Person) => within(60, page.goto('/home')).catch(() => {})

  /** Continues in a new tab after a move that never ended, so that it doesn't disturb the next ones. */
  async function leaveTab(person: Person) {
    const old = person.page
    person.tell(`no end at ${new URL(old.url()).pathname}`)
    person.page = await person.context.newPage()
    await within(30, old.close()).catch(() => {})
    await startAnew(person)
  }

  async function simulate(visitor: Visitor) {
    const { person, used } = visitor
    let failures = 0
    let feature = person.chance.pick(features)
    while (now() < end) {
      // people stay with a feature for a while, and return to it
      if (person.chance.between(0, 3) < 1) feature = person.chance.pick(features)
      used.add(feature)
      const [move, run] = person.chance.pick(Object.entries(feature.part.moves))
      const name = `${feature.name}: ${move}`
      const known = tries.get(name) ?? { done: 0, failures: [] }
      tries.set(name, known)
      try {
        person.note(name)
        await within(
          MOVE_SECONDS,
          closeSheets(person.page).then(() => run(person)),
        )
        known.done++
        failures = 0
      } catch (error) {
        known.failures.push(explain(error))
        person.note(`  failed: ${explain(error)}`)
        if (error instanceof TooLate) await leaveTab(person)
        // after several failures people restart the app
        else if (++failures % 5 === 0) await startAnew(person)
      }
      await pause(person.chance.between(50, 1200))
    }
  }

  async function causeFaults(visitors: readonly Visitor[]) {
    const chance = chanceOf(`${seed} weather`)
    const people = visitors.map(({ person }) => person)
    let last = service.seen.at(-1)
    while (now() < end) {
      await pause(chance.between(200, 1800))
      // fewer faults when a busy machine slows people down, or they could do nothing at all
      if (service.seen.length - 1 - service.seen.lastIndexOf(last as SeenRequest) < REQUESTS_EACH) continue
      last = service.seen.at(-1)
      if (await causeFault(service, people, chance)) faults++
      // removes old faults that never end
      if (service.faults.list().length > 12) service.faults.clear()
    }
  }

  const visitors = await Promise.all(Array.from({ length: crowd }, (_, index) => openPhone(index)))
  const end = now() + minutes * 60_000
  await Promise.all([causeFaults(visitors), ...visitors.map(simulate)])
  service.faults.clear()
  const calmSince = Date.now()
  await Promise.all(
    visitors.map(async (visitor) => {
      await within(STOCK_SECONDS, takeStock(visitor, features, still)).catch((error) =>
        visitor.person.tell(`no stock was taken: ${explain(error)}`),
      )
      await within(30, visitor.browser.close()).catch(() => {})
    }),
  )
  const stockSeconds = Math.round((Date.now() - calmSince) / 1000)
  // a request whose connection breaks may arrive in part
  const mistakes = service.wrongRequests().filter((what) => !what.endsWith(': signature: mismatch'))
  findings.push(...mistakes.map((what) => ({ what: `wrong request: ${what}`, steps: [] })))
  await service.stop()
  still.end()
  return { findings, tries, faults, stockSeconds, lostSeconds: Math.round(still.lost() / 1000) }
}
