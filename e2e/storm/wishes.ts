import type { Locator } from 'playwright'
import type { Person } from './person'

const TRIES = 4
/** Longer than any answer is held up: a wish that was given up costs nothing later. */
const PATIENCE_MS = 8000

export interface Wish {
  /** How its bill begins. */
  readonly bill: string
  /** Goes to where it is asked for; once more after the person has left. */
  open(): Promise<void>
  /** Asks for it, before `confirm`. */
  readonly button: Locator
  confirm?(): Promise<void>
  /** A selector for what was wanted. */
  readonly outcome: string
  /** What came of earlier wishes stays beside it. */
  readonly isAdded?: boolean
}

export const countBills = ({ service, userId }: Person, bill: string) =>
  (service.state.people.get(userId)?.purse.ledger() ?? []).filter(({ reason }) => reason.startsWith(bill)).length

interface Look {
  readonly outcome: string
  readonly known: readonly (string | null)[]
}

/** Runs in the page, in one moment: the outcome may come at any time, and whoever sees it doesn't ask again. */
function tapUnlessThere(button: HTMLElement | SVGElement, { outcome, known }: Look): boolean {
  const isThere = [...document.querySelectorAll(outcome)].some(({ textContent }) => !known.includes(textContent))
  if (!isThere) button.dispatchEvent(new MouseEvent('click', { bubbles: true }))
  return isThere
}

/** Runs in the page: what came at the last moment was seen as well. */
function noteLeaving({ outcome, known }: Look) {
  addEventListener('pagehide', () => {
    const isThere = [...document.querySelectorAll(outcome)].some(({ textContent }) => !known.includes(textContent))
    sessionStorage.setItem('storm_left_with', String(isThere))
  })
}

/**
 * Something that is paid and carries no words by which it could be known again. It is wanted once: whoever sees nothing
 * of it asks again by hand, some after having left, and that is no second wish.
 */
export async function wish(person: Person, { bill, open, button, confirm, outcome, isAdded }: Wish) {
  const { page, chance, count } = person
  await open()
  await button.click({ trial: true })
  const look: Look = { outcome, known: isAdded ? await page.locator(outcome).allTextContents() : [] }
  const isThere = async () => (await page.locator(outcome).allTextContents()).some((text) => !look.known.includes(text))
  const before = countBills(person, bill)
  count(bill, 1)
  try {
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
      person.note(`  asks again, paid ${countBills(person, bill) - before}`)
    }
  } finally {
    const paid = countBills(person, bill) - before
    if (paid > 1) count(`${bill} again`, paid - 1)
  }
}

/** What was paid more often than it was wanted. */
export function balanceWishes(person: Person, bills: readonly string[]): string[] {
  return bills.flatMap((bill) => {
    const [paid, wanted, again] = [countBills(person, bill), person.count(bill), person.count(`${bill} again`)]
    if (again > 0) return [`paid ${again} times more for one wish: ${bill}`]
    return paid > wanted ? [`paid ${paid} times for ${bill}, wanted it ${wanted} times`] : []
  })
}
