import type { Page } from 'playwright'
import type { Person } from './storm/person'

/** Starts a game with a host. Uses double taps, whose second tap must have no effect. */
export async function startSoup(page: Page, agentId: string) {
  await page.getByTestId(`choose-${agentId}`).click({ timeout: 8000 })
  await page.getByTestId('start-pay').click({ clickCount: 2, timeout: 8000 })
}

/** Asks a question when the story is shown and the host isn't busy. */
export async function askOnce(page: Page, question: string) {
  await page.getByTestId('soup-question').fill(question, { timeout: 8000 })
  await page.getByTestId('soup-ask').click({ clickCount: 2, timeout: 8000 })
}

async function beAtSoup({ page, chance }: Person) {
  const hasEnded = await page.getByTestId('soup-result').isVisible()
  if (hasEnded || new URL(page.url()).pathname !== '/simTurtleSoupGame') {
    if (new URL(page.url()).pathname !== '/simTurtleSoup') await page.goto('/simTurtleSoup')
    await page.getByTestId('soup-start').click({ timeout: 8000 })
    const picker = page.getByTestId('choose-friend')
    await picker.or(page.getByTestId('soup-game')).first().waitFor({ timeout: 8000 })
    if (await picker.isVisible()) await startSoup(page, chance.pick(['10001', '10002', '10003']))
  }
  await page.getByTestId('soup-game').waitFor({ timeout: 8000 })
}

async function askAboutRiddle(person: Person) {
  await beAtSoup(person)
  await askOnce(person.page, person.newWords())
}

/** The storm's moves in this game. */
export const soupMoves = {
  'ask about a riddle': askAboutRiddle,
  async 'ask about a riddle and leave'(person: Person) {
    await askAboutRiddle(person)
    await person.page.goBack()
  },
  async 'take a hint'(person: Person) {
    await beAtSoup(person)
    await person.page.getByText('获取提示').click({ clickCount: 2, timeout: 5000 })
  },
  async 'tell the truth of a riddle'(person: Person) {
    await beAtSoup(person)
    await person.page.getByText('提交真相', { exact: true }).click({ timeout: 5000 })
    await person.page
      .getByTestId('soup-truth')
      .fill(`他的女儿出事了，他还在等她 ${person.newWords()}`, { timeout: 5000 })
    await person.page.getByTestId('soup-solve').click({ clickCount: 2, timeout: 3000 })
  },
  async 'give a riddle up'(person: Person) {
    await beAtSoup(person)
    await person.page.getByLabel('对局操作').click({ timeout: 5000 })
    await person.page.getByTestId('soup-end').click({ clickCount: 2, timeout: 5000 })
  },
}

/** The number of games that the lobby shows, besides the current one. */
const SHOWN = 8

export async function countSoups({ page, count }: Person) {
  await page.goto('/simTurtleSoup')
  await page.getByTestId('soup-start').waitFor()
  const open = await page.getByTestId('soup-active').count()
  const ended = await page.locator('[data-testid^=soup-t]').count()
  count('soups', Math.min(open + ended, SHOWN) - count('soups'))
}

export function balanceSoups({ service, userId, count }: Person): readonly string[] {
  const ledger = service.state.people.get(userId)?.purse.ledger() ?? []
  const paid = ledger.filter(({ reason }) => reason === '海龟汤开局').length
  const played = count('soups')
  return Math.min(paid, SHOWN) === played ? [] : [`paid for ${paid} riddles, played ${played}`]
}
