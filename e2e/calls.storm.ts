/*
 * Supplies moves that dial a number and then end the call by hanging up, by going back or by
 * loading another page. `settle` afterwards waits longer than the service lets an abandoned call
 * go on, and `balance` reports calls that are still open.
 */
import { ALONE_MS, openCallsIn } from '#service/features/phone/calls'
import type { Person, StormPart } from './storm/person'

const NUMBERS = ['12900010001', '12900010002', '12900099999']

async function dial({ page, chance }: Person) {
  await page.goto('/simPhoneDialer')
  await page.getByText('拨号键盘').click({ timeout: 8000 })
  for (const digit of chance.pick(NUMBERS)) await page.getByRole('button', { name: digit, exact: true }).click()
  await page.getByRole('button', { name: '呼叫', exact: true }).click({ clickCount: 2, timeout: 5000 })
  await page.getByTestId('outgoing-call').waitFor({ timeout: 5000 })
}

/**
 * Up to four seconds, so that a call can be ended at different stages.
 */
const wait = ({ page, chance }: Person) => page.waitForTimeout(chance.between(0, 4000))

export default {
  prepare({ service, userId }) {
    // Befriends the agents and books voice time before any move, as the calls draw on it.
    for (const agentId of ['10001', '10002']) service.state.phone.befriend(userId, agentId)
    service.state.people.get(userId)?.purse.book('voice', 20_000, '开户')
  },

  moves: {
    async 'call and hang up'(person) {
      await dial(person)
      await wait(person)
      await person.page.getByTestId('hang-up').last().click({ clickCount: 2, timeout: 5000 })
    },
    async 'call and go back'(person) {
      await dial(person)
      await wait(person)
      await person.page.goBack()
    },
    async 'call and go elsewhere'(person) {
      await dial(person)
      await wait(person)
      await person.page.goto('/home')
    },
  },

  /** Waits until the service has ended the calls of closed tabs. */
  settle: ({ page }) => page.waitForTimeout(ALONE_MS + 1000),

  /** Calls that never end would use up the voice time. */
  balance({ service, userId, page }) {
    // While the page is still in a call, an open one is expected. Only calls without such a page
    // count as never ended.
    const isCalling = new URL(page.url()).pathname.includes('Call')
    const open = [...openCallsIn(service.state).values()].filter(({ user }) => user.id === userId)
    return open.length > 0 && !isCalling ? [`${open.length} calls were never ended`] : []
  },
} satisfies StormPart
