/*
 * Plays the table game with random moves and compares the games paid for with those in the lobby.
 * `beAtTable` brings a person to the table from anywhere, starting and paying for a game only if
 * none is running, and the moves build on it. `countCases` reads the lobby and stores the number
 * in the person's counter. `balanceCases` uses only that counter and the ledger, so the counting
 * has to come first.
 */
import type { Page } from 'playwright'
import type { Person } from './storm/person'
import { tapIfThere } from './storm/taps'

/** Starts a game with three friends. Uses double taps, whose second tap must have no effect. */
export async function startCase(page: Page) {
  for (const index of [0, 1, 2]) await page.locator('[data-testid^=pick-1]').nth(index).click({ timeout: 8000 })
  await page.getByTestId('pick-confirm').click({ timeout: 5000 })
  await page.getByTestId('start-pay').click({ clickCount: 2, timeout: 8000 })
}

async function beAtTable({ page }: Person) {
  if (new URL(page.url()).pathname !== '/simUndercoverGame') {
    if (new URL(page.url()).pathname !== '/simUndercover') await page.goto('/simUndercover')
    await page.getByTestId('case-start').click({ timeout: 8000 })
    const picker = page.getByTestId('pick-players')
    // After the start button, either the choice of players opens or a game that is still running
    // does. Only the first case needs a new game.
    await picker.or(page.getByTestId('mind-case')).first().waitFor({ timeout: 8000 })
    if (await picker.isVisible()) await startCase(page)
  }
  await page.getByTestId('mind-case').waitFor({ timeout: 8000 })
  // The seal isn't always there, and failing to tap it must not end the move.
  await tapIfThere(page.getByTestId('case-seal')).catch(() => {})
}

/** Makes the next move: a statement, a question, a vote, or the solution. */
async function goOn(person: Person) {
  const { page } = person
  await beAtTable(person)
  const statement = page.getByTestId('case-statement')
  await statement.or(page.getByTestId('case-act')).or(page.getByTestId('case-turn')).first().waitFor({ timeout: 8000 })
  // A statement takes precedence and ends the move. Otherwise the person acts on the first target.
  if (await statement.isVisible()) {
    await statement.fill('我记得那天没有下雨', { timeout: 5000 })
    return page.getByTestId('case-say').click({ clickCount: 2, timeout: 5000 })
  }
  await page.getByTestId('case-act').click({ timeout: 8000 })
  await page.getByTestId('case-target').first().click({ timeout: 3000 })
  const question = page.getByTestId('case-question')
  // Without a field for a question, choosing the target is the whole move.
  if (!(await question.isVisible())) return page.getByTestId('case-choose').click({ clickCount: 2, timeout: 3000 })
  await question.fill('你当时在哪里？', { timeout: 3000 })
  await page.getByTestId('case-ask').click({ clickCount: 2, timeout: 3000 })
}

/** The storm's moves in this game. */
export const caseMoves = {
  'go on at the table': goOn,
  async 'leave the table'(person: Person) {
    await goOn(person)
    await person.page.goBack()
    await tapIfThere(person.page.getByTestId('case-keep'))
  },
  async 'give a case up'(person: Person) {
    await beAtTable(person)
    await person.page.goBack()
    await tapIfThere(person.page.getByTestId('case-end'), { clickCount: 2 })
  },
}

/** The number of games that the lobby shows, besides the current one. */
const SHOWN = 8

export async function countCases({ page, count }: Person) {
  await page.goto('/simUndercover')
  // `count` doesn't wait, so without this line a lobby that is still loading would give 0.
  await page.getByTestId('case-start').waitFor()
  const open = await page.getByTestId('case-active').count()
  const ended = await page.locator('[data-testid^=case-u]').count()
  // Calling `count` with a number adds it, so the difference sets the counter to what is shown:
  // with 3 counted before and 5 in the lobby, it adds 2. Repeated calls therefore don't pile up.
  count('cases', Math.min(open + ended, SHOWN) - count('cases'))
}

export function balanceCases({ service, userId, count }: Person): readonly string[] {
  const ledger = service.state.people.get(userId)?.purse.ledger() ?? []
  const paid = ledger.filter(({ reason }) => reason === '谁是卧底开局').length
  const played = count('cases')
  // Both sides stop at 8, because the lobby doesn't list more. 11 paid and 8 shown agree, while 5
  // paid and 4 shown are reported.
  return Math.min(paid, SHOWN) === played ? [] : [`paid for ${paid} cases, played ${played}`]
}
