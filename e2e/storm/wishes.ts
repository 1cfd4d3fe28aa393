import type { Locator } from 'playwright'
import { loseNextAnswer } from './nextChange'
import type { Person } from './person'

const TRIES = 4
/** Longer than answers are delayed, so that nothing is paid after a wish was given up. */
const PATIENCE_MS = 8000

export interface Wish {
  /** The beginning of its bill. */
  readonly bill: string
  /** Opens the page. Called again after the person has left. */
  open(): Promise<void>
  /** Orders it, before `confirm`. */
  readonly button: Locator
  confirm?(): Promise<void>
  /** A selector for the result. */
  readonly outcome: string
  /** Earlier results stay on the page. */
  readonly isAdded?: boolean
}

/** What was paid and not refunded: after a failed order, people may ask again. */
export const countBills = ({ service, userId }: Person, bill: string) => {
  const ledger = service.state.people.get(userId)?.purse.ledger() ?? []
  const lines = ledger.filter(({ reason }) => reason.startsWith(bill))
  const refunds = lines.filter(({ reason }) => reason.endsWith('退款'))
  return lines.filter(({ change }) => change < 0).length - refunds.length
}

/**
 * Wrap all tries to get one thing in this: it may only be paid once, however often it is requested. Half of the time the
 * first answer gets lost.
 */
export async function payOnce(person: Person, bill: string, ask: () => Promise<void>) {
  const { page, chance, isSettling } = person
  const before = countBills(person, bill)
  person.count(bill, 1)
  const stopLosing = !isSettling && chance.pick([true, false]) ? await loseNextAnswer(page) : undefined
  try {
    await ask()
  } finally {
    await stopLosing?.()
    const paid = countBills(person, bill) - before
    if (paid > 1) person.tell(`paid ${paid} times for one wish: ${bill}`)
  }
}

interface Look {
  readonly outcome: string
  readonly known: readonly (string | null)[]
}

/** Taps the button unless the result has appeared. Runs in the page, so that nothing can happen in between. */
function tapUnlessThere(button: HTMLElement | SVGElement, { outcome, known }: Look): boolean {
  const isThere = [...document.querySelectorAll(outcome)].some(({ textContent }) => !known.includes(textContent))
  if (!isThere) button.dispatchEvent(new MouseEvent('click', { bubbles: true }))
  return isThere
}

/** Runs in the page: notes whether the result was there when the person left. */
function noteLeaving({ outcome, known }: Look) {
  addEventListener('pagehide', () => {
    const isThere = [...document.querySelectorAll(outcome)].some(({ textContent }) => !known.includes(textContent))
    sessionStorage.setItem('storm_left_with', String(isThere))
  })
}

/**
 * Orders something that costs something and contains no text by which it could be recognized. If there is no result,
 * the person orders it again, sometimes after leaving the page. It must still be paid only once.
 */
export async function wish(person: Person, { bill, open, button, confirm, outcome, isAdded }: Wish) {
  const { page, chance } = person
  await open()
  await button.click({ trial: true })
  const look: Look = { outcome, known: isAdded ? await page.locator(outcome).allTextContents() : [] }
  const isThere = async () => (await page.locator(outcome).allTextContents()).some((text) => !look.known.includes(text))
  await payOnce(person, bill, async () => {
    await button.click()
    for (let tries = 1; ; tries++) {
      await confirm?.()
      const patience = Date.now() + PATIENCE_MS
      const isLeaving = tries < TRIES && chance.pick([true, false])
      while (!isLeaving && Date.now() < patience) {
        if (await isThere()) return
        await page.waitForTimeout(300)
      }
      if (tries === TRIES) return
      if (isLeaving) {
        await page.evaluate(noteLeaving, look)
        await page.goto('/home')
        if (await page.evaluate("sessionStorage.getItem('storm_left_with') === 'true'")) return
        await open()
      }
      await button.click({ trial: true })
      if (await button.evaluate(tapUnlessThere, look)) return
      person.note('  asks again')
    }
  })
}

/** Things that were paid more often than they were wanted. */
export function balanceWishes(person: Person, bills: readonly string[]): string[] {
  return bills.flatMap((bill) => {
    const [paid, wanted] = [countBills(person, bill), person.count(bill)]
    return paid > wanted ? [`paid ${paid} times for ${bill}, wanted it ${wanted} times`] : []
  })
}
