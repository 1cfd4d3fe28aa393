import type { Browser, Locator, Page } from 'playwright'
import type { SeenRequest } from '#service/http/requestLog'
import { startService } from '#service/server'
import { chanceOf } from '#service/world/chance'
import { explain } from './explain'
import { watchFloods } from './floods'
import { createPerson, type Person, type StormPart } from './person'
import { watchStandstill } from './standstill'
import { type Feature, takeStock } from './stock'
import { followWords } from './trail'
import { strike } from './weather'
import { TooLate, within } from './within'

export interface StormOptions {
  /** Each person has one: a single one would draw everybody's pages one after the other. */
  readonly openBrowser: () => Promise<Browser>
  /** Defines `kit` (`settleIn.ts`) in a page. */
  readonly settleInScript: string
  readonly minutes: number
  readonly people: number
  readonly seed: string
  /** Only this feature's moves. */
  readonly only?: string
}

const parts = import.meta.glob<StormPart>('../*.storm.ts', { eager: true, import: 'default' })
const nameOf = (file: string) => file.replace(/^.*\/|\.storm\.ts$/g, '')

/** So long people wait for anything in bad weather; a busy machine needs some of it. */
const PATIENCE_MS = 8000
/** So long may one move take, with all that it waits for. */
const MOVE_SECONDS = 120
/** Then a run ends without having seen everything, and says so. */
const STOCK_SECONDS = 600
/** So many requests come between two strokes of bad luck. */
const REQUESTS_EACH = 20
/** Short sessions, so that every person's is renewed several times. */
const SESSION_SECONDS = 40

const STEPS = 18

const pause = (milliseconds: number) => new Promise((done) => setTimeout(done, milliseconds))

/** What comes by itself stands in front of everything else, for as long as nobody answers. */
async function answerDialogs(page: Page) {
  // a reload may take it away first
  const answer = (button: Locator) => button.click().catch(() => {})
  const notice = page.getByTestId('system-notice')
  await page.addLocatorHandler(notice, () => answer(notice.getByRole('button', { name: '确认已阅读' })))
  const checkIn = page.getByRole('heading', { name: '今日签到' })
  await page.addLocatorHandler(checkIn, () => answer(page.getByText('稍后再说')))
  const ending = page.getByTestId('story-ending-continue')
  await page.addLocatorHandler(ending, () => answer(ending))
}

/** What failed in bad weather is tried again by hand. Runs in each page. */
const TRY_AGAIN = `setInterval(() => {
  const button = document.querySelector('section[role=alert] button:enabled')
  const { x, y, width, height } = button?.getBoundingClientRect() ?? {}
  // nobody reaches through an open sheet
  if (width > 0 && button.contains(document.elementFromPoint(x + width / 2, y + height / 2))) button.click()
}, 1500)`

/** What the last move has left open stands in front of everything else. */
async function closeSheets(page: Page) {
  const sheet = page.getByRole('dialog').last()
  for (let tries = 0; tries < 3 && (await sheet.isVisible()); tries++) {
    await sheet.press('Escape', { timeout: 1000 }).catch(() => {})
    await pause(300)
  }
}

/** Without network nobody starts the app anew: what is open stays open. */
function startOnline(page: Page) {
  const goto = page.goto.bind(page)
  page.goto = async (...where) => {
    for (let tries = 0; tries < 20 && !(await page.evaluate('navigator.onLine')); tries++) await pause(500)
    return goto(...where)
  }
}

export interface Finding {
  readonly what: string
  readonly steps: readonly string[]
}

/** All that happened to these words, each under what the person was doing. */
function followSteps(steps: readonly string[], words: string): string[] {
  const moves: string[][] = []
  for (const step of steps) {
    // what belongs to a move is set in
    if (/^\S+ s [^ —]/.test(step)) moves.push([])
    moves.at(-1)?.push(step)
  }
  return moves
    .filter((move) => move.some((step) => step.includes(words)))
    .flatMap((move) => move.filter((step, place) => place === 0 || step.includes(words) || step.includes('—')))
}

export interface Tries {
  done: number
  /** What couldn't be done, and why. */
  readonly failures: string[]
}

/** People use the app at once in bad weather. Answers what went wrong, and how much happened. */
export async function runStorm(options: StormOptions) {
  const { openBrowser, settleInScript, minutes, people: crowd, seed, only } = options
  const features = Object.entries(parts)
    .map(([file, part]) => ({ name: nameOf(file), part }))
    .filter(({ name }) => !only || only.split(',').includes(name))
  if (features.length === 0) throw new Error(`no part of the storm is called "${only}"`)
  const service = await startService({ accessSeconds: SESSION_SECONDS })
  const still = watchStandstill()
  const findings: Finding[] = []
  const tries = new Map<string, Tries>()
  let faults = 0

  async function openPhone(place: number) {
    const somebody = [...service.state.people.values()].filter(({ isBanned }) => !isBanned)[place]
    if (!somebody) throw new Error('there are not so many people')
    const userId = somebody.id
    // Whoever has this number is left alone by notices at the start.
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
    const page = await context.newPage()
    const readDevice = (tab: Page) => tab.evaluate<[string, string][]>(`${settleInScript}; kit.readDevice()`)
    const visitor = createPerson({ userId, service, context, page, readDevice }, place, seed)
    await followWords(context, visitor.person.note)
    /** With the last steps, or with the way that the words went. */
    const tell = (what: string, words?: string) => {
      const { steps } = visitor
      findings.push({ what: `${userId}: ${what}`, steps: words ? followSteps(steps, words) : steps.slice(-STEPS) })
    }
    context.on('weberror', (error) => tell(`uncaught error: ${error.error().message}`))
    context.on(
      'request',
      watchFloods((what) => tell(`flood: ${what}`)),
    )
    for (const { part } of features) part.prepare?.(visitor.person)
    await page.goto('/__stand-in')
    await page.evaluate(`${settleInScript}; kit.settleIn(${JSON.stringify(service.signIn(userId))})`)
    await page.goto('/home')
    return { ...visitor, browser, tell, used: new Set<Feature>() }
  }

  type Visitor = Awaited<ReturnType<typeof openPhone>>
  const now = () => Date.now() - still.lost()

  /** Also where the page doesn't answer any more. */
  const startAnew = ({ page }: Person) => within(60, page.goto('/home')).catch(() => {})

  /** What still runs in the old tab must not meet all that follows. */
  async function leaveTab({ person, tell }: Visitor) {
    const old = person.page
    tell(`no end at ${new URL(old.url()).pathname}`)
    person.page = await person.context.newPage()
    await within(30, old.close()).catch(() => {})
    await startAnew(person)
  }

  async function live(visitor: Visitor) {
    const { person, used } = visitor
    let failures = 0
    let feature = person.chance.pick(features)
    while (now() < end) {
      // people stay with a thing for a while, and come back to what they have just left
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
        if (error instanceof TooLate) await leaveTab(visitor)
        // Nothing works: people start the app anew then.
        else if (++failures % 5 === 0) await startAnew(person)
      }
      await pause(person.chance.between(50, 1200))
    }
  }

  async function rage(visitors: readonly Visitor[]) {
    const chance = chanceOf(`${seed} weather`)
    const people = visitors.map(({ person }) => person)
    let last = service.seen.at(-1)
    while (now() < end) {
      await pause(chance.between(200, 1800))
      // Where a busy machine slows people down, as much bad luck as ever would let them do nothing at all.
      if (service.seen.length - 1 - service.seen.lastIndexOf(last as SeenRequest) < REQUESTS_EACH) continue
      last = service.seen.at(-1)
      if (await strike(service, people, chance)) faults++
      // What hangs for ever must not meet all that follows.
      if (service.faults.list().length > 12) service.faults.clear()
    }
  }

  const visitors = await Promise.all(Array.from({ length: crowd }, (_, place) => openPhone(place)))
  const end = now() + minutes * 60_000
  await Promise.all([rage(visitors), ...visitors.map(live)])
  service.faults.clear()
  const calmSince = Date.now()
  await Promise.all(
    visitors.map(async (visitor) => {
      await within(STOCK_SECONDS, takeStock(visitor, features, still)).catch((error) =>
        visitor.tell(`no stock was taken: ${explain(error)}`),
      )
      await within(30, visitor.browser.close()).catch(() => {})
    }),
  )
  const stockSeconds = Math.round((Date.now() - calmSince) / 1000)
  // A browser sends a request again by itself when its connection breaks, and a broken one may come in half.
  const mistakes = service.wrongRequests().filter((what) => !what.includes(': signature: '))
  findings.push(...mistakes.map((what) => ({ what: `wrong request: ${what}`, steps: [] })))
  await service.stop()
  still.end()
  return { findings, tries, faults, stockSeconds, lostSeconds: Math.round(still.lost() / 1000) }
}
