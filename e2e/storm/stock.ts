import type { Page } from 'playwright'
import { explain } from './explain'
import type { Person, StormPart } from './person'
import type { watchStandstill } from './standstill'
import { showPage } from './weather'
import { within } from './within'
import { findWords } from './words'

/** How long anything may still be loading after the storm. */
const CALM_SECONDS = 60
/** The longest time for a feature to settle, enough even for a busy machine. */
const SETTLING_SECONDS = 120
/** The number of features that settle at the same time, each in its own tab. */
const TABS = 2

const pause = (milliseconds: number) => new Promise((done) => setTimeout(done, milliseconds))

export interface Feature {
  readonly name: string
  readonly part: StormPart
}

export interface Visitor {
  readonly person: Person
  readonly said: ReadonlySet<string>
  /** The features that this person has used. Only these need to settle. */
  readonly used: ReadonlySet<Feature>
}

/** The class names of visible elements that are still loading. */
const FIND_BUSY = `[...document.querySelectorAll('[aria-busy=true], [role=progressbar]:not([aria-valuenow], [aria-hidden=true] *)')]
  .filter((one) => {
    const { x, y, width, height } = one.getBoundingClientRect()
    return width > 0 && one.contains(document.elementFromPoint(x + width / 2, y + height / 2))
  })
  .map((one) => one.getAttribute('class') ?? one.tagName).join()`

const parseKept = (kept: string) => JSON.parse(JSON.parse(kept.slice(kept.indexOf(' = ') + 3)))

/**
 * The text of an outbox entry that will still be sent, stored or given back. A refused entry from before `visitedSince`
 * will not: all pages that could give it back have been visited since. Only its text counts, not its key and details.
 */
function readWaiting(kept: string, visitedSince: number): string {
  const { state, text, lostAt } = parseKept(kept)
  return state === 'returned' || (state === 'refused' && lostAt < visitedSince) ? '' : text
}

const isOpenRequest = (part: unknown) =>
  typeof part === 'object' && part !== null && ['at', 'id', 'key'].every((name) => name in part)

/** Removes unanswered requests from a stored form. They are kept to repeat them and are no second copy of the text. */
function withoutRequests(kept: string): string {
  try {
    // fails if the form consists of nothing else
    return JSON.stringify(parseKept(kept), (_, part) => (isOpenRequest(part) ? '' : part))
  } catch {
    return kept
  }
}

let pictures = 0

/** Takes a screenshot and returns where it is. */
async function takeScreenshot(page: Page): Promise<string> {
  const path = `dist/storm/${++pictures}.png`
  await page.screenshot({ path, timeout: 10_000 }).catch(() => {})
  return `see ${path}`
}

/** Checks one person's data after the storm: pages that are stuck, and texts that were lost, doubled or paid twice. */
export async function takeStock(
  { person, said, used }: Visitor,
  features: readonly Feature[],
  still: ReturnType<typeof watchStandstill>,
) {
  const { context, tell } = person
  const now = () => Date.now() - still.lost()

  async function awaitCalm(tab: Page) {
    const findBusy = () => within(CALM_SECONDS, tab.evaluate<string>(FIND_BUSY))
    const patience = now() + CALM_SECONDS * 1000
    try {
      let busy = await findBusy()
      while (busy && now() < patience) {
        await pause(500)
        busy = await findBusy()
      }
      if (busy) tell(`stuck at ${new URL(tab.url()).pathname}: ${busy}, ${await takeScreenshot(tab)}`)
    } catch (error) {
      tell(`frozen at ${new URL(tab.url()).pathname}: ${explain(error)}`)
    }
  }

  /** Returns the person with the tab in which the feature has settled: its pages are needed for the checks. */
  async function settle({ name, part }: Feature): Promise<Person> {
    let own = person
    const inNewTab = async () => {
      if (own !== person) await own.page.close()
      own = { ...person, page: await context.newPage(), isSettling: true }
      await own.page.goto('/home')
      await part.settle?.(own)
    }
    await still
      .retry(() => within(SETTLING_SECONDS, inNewTab()))
      .catch(async (error) => tell(`${name} does not settle: ${explain(error)}, ${await takeScreenshot(own.page)}`))
    if (own !== person) await own.page.close()
    return own
  }

  await context.setOffline(false)
  context.setDefaultTimeout(CALM_SECONDS * 1000)
  const tabs = context.pages()
  await Promise.all(tabs.map((tab) => showPage(tab, true)))
  await Promise.all(tabs.map(awaitCalm))
  // time for storing what was typed last
  await pause(1000)
  const last = await context.newPage()
  await last.goto('/home')
  for (const tab of tabs) await tab.close()

  const visitedSince = Date.now()
  const owners = new Map<StormPart, Person>()
  const isFirst = ({ part }: Feature) => part.settlesFirst === true
  const waiting = [...used].filter((feature) => feature.part.settle && !isFirst(feature))
  const settleNext = async () => {
    for (let next = waiting.shift(); next; next = waiting.shift()) owners.set(next.part, await settle(next))
  }
  for (const feature of features.filter(isFirst)) owners.set(feature.part, await settle(feature))
  await Promise.all(Array.from({ length: TABS }, settleNext))
  const ownerOf = (part: StormPart) => owners.get(part) ?? person

  await last.goto('/home')
  await pause(1000)
  const device = (await person.readDevice(last)).map(([key, text]) => `${key} = ${text}`)
  const isEntry = (text: string) => text.startsWith('outbox_')
  // agents may quote a person's words
  const isByAgent = (text: string) => text.startsWith('paid_answers_')
  const kept = device.filter((text) => !isEntry(text) && !isByAgent(text))
  const held = features.map(({ part }) => part.texts?.(ownerOf(part)) ?? [])
  const waitingWords = findWords([...kept, ...device.filter(isEntry).map((text) => readWaiting(text, visitedSince))])
  const shown = kept.map(withoutRequests)
  const places = findWords([...shown, ...held.flat()])
  for (const words of said) if (!places.has(words) && !waitingWords.has(words)) tell(`words lost: ${words}`, words)
  // for each feature separately, because two features may include the same record
  const doubled = new Map(
    held.flatMap((texts) => [...findWords([...shown, ...texts])].filter(([, where]) => where.length > 1)),
  )
  for (const [words, where] of doubled)
    tell(`words doubled: ${words}${where.map((text) => `\n      ${text.slice(0, 200)}`).join('')}`, words)
  for (const { part } of features) for (const fault of part.balance?.(ownerOf(part)) ?? []) tell(fault)
}
