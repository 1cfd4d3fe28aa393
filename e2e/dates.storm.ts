/*
 * Plays a user who goes on dates with agents, talks, shops and ends or abandons them. Nearly all
 * the work starts from one helper that continues the running date or arranges a new one, so the
 * moves can come in any order. Paid steps are counted under the same names as the table of bills,
 * which lets the balance match the counts with the purse. Settling has to run before the texts are
 * collected, because it notes what is left in the input.
 */
import { dateLines } from '#service/shared/outings'
import type { Person, StormPart } from './storm/person'
import { tapIfThere } from './storm/taps'
import { withoutBeginnings, write } from './storm/words'

const AGENTS = ['10001', '10002', '10003']
const PLACES = ['CAFE', 'PARK', 'CINEMA']
/** What costs something, with the beginning of its bill. */
const BILLS = { start: ['energy', '赴约「'], purchase: ['virtual', '赴约小店'] } as const

/** The unsent message of each person at the end. */
const leftInInput = new Map<string, string>()

/** Continues the current date, or starts one. */
async function beOnDate(person: Person) {
  const { page, chance, count } = person
  const line = page.getByTestId('date-line')
  if (await line.isVisible()) return
  await page.goto('/simDate')
  await page.getByTestId(`place-${chance.pick(PLACES)}`).click({ timeout: 15_000 })
  const invite = page.getByTestId(`invite-${chance.pick(AGENTS)}`)
  const depart = page.getByTestId('depart')
  // Any of three things may show up: an agent to invite, an invitation that is already accepted,
  // or a date that is already running. The steps below skip whatever has been done.
  await invite.or(depart).or(line).first().waitFor({ timeout: 8000 })
  if (await invite.isVisible()) {
    await invite.click()
    await page.getByTestId('send-invitation').click({ clickCount: 2, timeout: 5000 })
    await depart.waitFor({ timeout: 15_000 })
  }
  // A running date was opened instead, so nothing is paid and no start may be counted.
  if (await line.isVisible()) return
  await depart.click()
  // Counted before the confirmation, so a bill is covered even if the page fails afterwards. The
  // double click below still counts as one start.
  count('start', 1)
  await page.getByTestId('confirm-depart').click({ clickCount: 2, timeout: 5000 })
  await line.waitFor({ timeout: 15_000 })
}

async function say(person: Person) {
  await beOnDate(person)
  const line = person.page.getByTestId('date-line')
  await line.click({ timeout: 8000 })
  await write(person, line)
  // The second tap must not send the message again, which the collected texts would show as a
  // repetition.
  await person.page.getByTestId('date-send').click({ clickCount: 2, timeout: 5000 })
}

export default {
  prepare({ service, userId }) {
    for (const agentId of AGENTS) service.state.phone.befriend(userId, agentId)
    const purse = service.state.people.get(userId)?.purse
    // Large sums in both currencies keep the moves from stopping for lack of money. These entries
    // don't begin like the bills that are counted later.
    purse?.book('energy', 20_000, '开户')
    purse?.book('virtual', 20_000, '开户')
  },

  moves: {
    'say something': say,
    async 'say something and leave'(person) {
      await say(person)
      await person.page.goBack()
    },
    async 'say something and start anew'(person) {
      await say(person)
      await person.page.reload()
    },
    async 'take a suggested answer'(person) {
      await beOnDate(person)
      await person.page.getByTestId('date-choice').first().click({ clickCount: 2, timeout: 8000 })
    },
    async 'buy something'(person) {
      const { page, count } = person
      await beOnDate(person)
      await page.getByLabel('场景商店').click({ timeout: 8000 })
      await page.getByTestId('item-PHOTO_STRIP').click({ timeout: 5000 })
      // One purchase is counted for both taps of the confirmation.
      count('purchase', 1)
      await page.getByTestId('confirm-purchase').click({ clickCount: 2, timeout: 5000 })
    },
    async 'end it'(person) {
      const { page } = person
      await beOnDate(person)
      await page.getByLabel('行程操作').click({ timeout: 8000 })
      await tapIfThere(page.getByTestId('finish-date'))
      await page.getByTestId('confirm-finish').click({ timeout: 5000 })
    },
    async 'leave early'(person) {
      const { page } = person
      await beOnDate(person)
      await page.getByLabel('行程操作').click({ timeout: 8000 })
      await page.getByTestId('abandon-date').click({ timeout: 5000 })
    },
  },

  /** Opens the date, which makes the app ask for the outcome of unfinished messages. */
  async settle({ page, userId }) {
    await page.goto('/simDate')
    await page.getByTestId('place-CAFE').waitFor()
    // the button above the map, because on the map an agent's invitation may replace the date
    const open = page.getByLabel('继续当前行程')
    // Without a current date there is no input to read, and no unsent message is noted for this
    // person.
    if (!(await open.isVisible())) return
    await open.click()
    await page.getByTestId('date').waitFor()
    // Gives the app time to learn the outcome of unfinished messages, which may change what stays
    // in the input.
    await page.waitForTimeout(3000)
    const line = page.getByTestId('date-line')
    // Kept under the user's id outside the page, because the texts are later gathered without
    // looking at the page.
    if (await line.isVisible()) leftInInput.set(userId, await line.inputValue())
  },

  // The unsent message is passed along with the stored lines, and it is undefined if settling
  // found no open date.
  texts: ({ service, userId }) => withoutBeginnings(dateLines(service.state, userId), leftInInput.get(userId)),

  balance(person) {
    const ledger = person.service.state.people.get(person.userId)?.purse.ledger() ?? []
    return Object.entries(BILLS).flatMap(([what, [asset, begin]]) => {
      // Both the currency and the beginning of the reason must match. The beginning is enough
      // because the rest of the reason may differ from bill to bill.
      const paid = ledger.filter((line) => line.asset === asset && line.reason.startsWith(begin)).length
      // With 2 purchase bills and 1 request this reports a fault, while fewer bills than requests
      // pass, since a request may fail.
      return paid > person.count(what) ? [`paid ${paid} times for a ${what}, asked ${person.count(what)} times`] : []
    })
  },
} satisfies StormPart
