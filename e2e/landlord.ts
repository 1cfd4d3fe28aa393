import type { Page } from 'playwright'
import type { Person } from './storm/person'

/** Starts a game with two opponents. Uses double taps, whose second tap must have no effect. */
export async function startCards(page: Page, agentIds: readonly string[]) {
  for (const agentId of agentIds) await page.getByTestId(`ddz-pick-${agentId}`).click({ timeout: 8000 })
  await page.getByTestId('ddz-start').click({ clickCount: 2, timeout: 5000 })
}

/** Taps the lowest card, which is at the right end. */
export async function tapLastCard(page: Page) {
  const hand = page.getByTestId('ddz-hand')
  const { width = 0, height = 0 } = (await hand.boundingBox({ timeout: 5000 })) ?? {}
  await hand.click({ position: { x: width - 8, y: height - 20 }, timeout: 5000 })
}

async function beAtCards({ page }: Person) {
  const hasEnded = await page.getByTestId('ddz-result').isVisible()
  if (hasEnded || new URL(page.url()).pathname !== '/simDoudizhuTable') {
    if (new URL(page.url()).pathname !== '/simDoudizhuLobby') await page.goto('/simDoudizhuLobby')
    await page.getByTestId('ddz-start').waitFor({ timeout: 8000 })
    const open = page.getByTestId('ddz-continue')
    if (await open.isVisible()) await open.click({ timeout: 5000 })
    else await startCards(page, ['10001', '10002'])
  }
  await page.getByTestId('ddz-table').waitFor({ timeout: 8000 })
}

/** Makes the next move: bids, plays the lowest card, or passes. */
async function playCards(person: Person) {
  const { page } = person
  await beAtCards(person)
  const [bid, pass, play] = ['ddz-bid', 'ddz-pass', 'ddz-play'].map((id) => page.getByTestId(id))
  if (!bid || !pass || !play) return
  await bid.or(play).first().waitFor({ timeout: 8000 })
  if (await bid.isVisible()) return bid.click({ clickCount: 2, timeout: 3000 })
  if (await pass.isEnabled({ timeout: 3000 })) return pass.click({ clickCount: 2, timeout: 3000 })
  await tapLastCard(page)
  await play.click({ clickCount: 2, timeout: 3000 })
}

/** The storm's moves in this game. */
export const cardMoves = {
  'play cards': playCards,
  async 'play cards and leave'(person: Person) {
    await playCards(person)
    await person.page.goBack()
  },
  async 'play cards to their end, and once more'(person: Person) {
    const { page } = person
    const again = page.getByTestId('ddz-again')
    for (let turn = 0; turn < 15 && !(await again.isVisible()); turn++) {
      await playCards(person)
      // time for both opponents
      await page.waitForTimeout(2200)
    }
    await again.click({ timeout: 3000 })
    await page.getByTestId('ddz-again-yes').click({ clickCount: 2, timeout: 3000 })
  },
}

export async function countCards({ page, count }: Person) {
  await page.goto('/simDoudizhuLobby')
  await page.getByTestId('ddz-start').waitFor()
  const open = await page.getByTestId('ddz-continue').count()
  count('cards', open + (await page.getByTestId('ddz-recent').count()) - count('cards'))
}

export function balanceCards({ service, userId, count }: Person): readonly string[] {
  const ledger = service.state.people.get(userId)?.purse.ledger() ?? []
  const paid = ledger.filter(({ reason }) => reason === '斗地主开局').length
  const played = count('cards')
  return paid === played ? [] : [`paid for ${paid} games of cards, played ${played}`]
}
