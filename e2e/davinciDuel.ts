import type { Page } from 'playwright'
import type { Person } from './storm/person'
import { tapIfThere } from './storm/taps'

/** Starts a duel with a friend. Uses double taps, whose second tap must have no effect. */
export async function startDuel(page: Page, agentId: string) {
  await page.getByTestId(`choose-${agentId}`).click({ timeout: 8000 })
  await page.getByTestId('start-pay').click({ clickCount: 2, timeout: 8000 })
}

export async function guessOnce(page: Page, number: number) {
  await page.getByTestId('davinci-target').first().click({ timeout: 10_000 })
  await page.getByTestId(`davinci-number-${number}`).click({ timeout: 5000 })
  await page.getByTestId('davinci-guess').click({ clickCount: 2, timeout: 5000 })
}

async function beAtDuel({ page, chance }: Person) {
  if (new URL(page.url()).pathname !== '/simDavinciMatch') {
    if (new URL(page.url()).pathname !== '/simDavinci') await page.goto('/simDavinci')
    await page.getByTestId('davinci-start').click({ timeout: 8000 })
    const friends = page.getByTestId('choose-friend')
    await friends.or(page.getByTestId('davinci-match')).first().waitFor({ timeout: 8000 })
    if (await friends.isVisible()) await startDuel(page, chance.pick(['10001', '10002', '10003']))
  }
  await page.getByTestId('davinci-match').waitFor({ timeout: 8000 })
  await tapIfThere(page.getByTestId('davinci-ready'), { timeout: 6000 }).catch(() => {})
}

const guess = async (person: Person) => {
  await beAtDuel(person)
  await guessOnce(person.page, Math.round(person.chance.between(0, 11)))
}

/** The storm's moves in this game. */
export const duelMoves = {
  'guess a tile': guess,
  async 'guess and leave'(person: Person) {
    await guess(person)
    await person.page.goBack()
  },
  async 'end a duel'(person: Person) {
    await beAtDuel(person)
    // the agent's moves are shown first, which takes up to half a minute
    await person.page.getByLabel('结束对局').click({ timeout: 30_000 })
    await person.page.getByTestId('game-confirm').click({ clickCount: 2, timeout: 5000 })
    // only after the agent's last message, which may be delayed
    await person.page.getByTestId('davinci-leave').click({ timeout: 30_000 })
  },
}

/** The number of games that the lobby shows. */
const SHOWN = 12

export async function countDuels({ page, count }: Person) {
  await page.goto('/simDavinci')
  await page.getByTestId('davinci-start').waitFor()
  count('duels', (await page.locator('[data-testid^=davinci-d]').count()) - count('duels'))
}

export function balanceDuels({ service, userId, count }: Person): readonly string[] {
  const ledger = service.state.people.get(userId)?.purse.ledger() ?? []
  const paid = ledger.filter(({ reason }) => reason === '达芬奇密码开局').length
  const played = count('duels')
  return Math.min(paid, SHOWN) === played ? [] : [`paid for ${paid} duels, played ${played}`]
}
