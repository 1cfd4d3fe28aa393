import type { Person, StormPart } from './storm/person'

/** No other part of the storm writes to this friend, so the chat may be removed and cleared. */
const QUIET_FRIEND = '10006'

const rowsOf = ({ page }: Person) => page.getByTestId(/^sim-qq-batch-conversation-/)

async function openList({ page }: Person) {
  if (new URL(page.url()).pathname !== '/dezIV') await page.goto('/dezIV')
  await page.getByTestId('micro-chat-list').waitFor()
  // ends the selection that is left after a failed action
  if (await page.getByLabel('全选或取消全选').isVisible()) await page.getByRole('button', { name: '返回' }).click()
}

async function askRow(person: Person, index: number, action: string) {
  await openList(person)
  await rowsOf(person).nth(index).click({ button: 'right' })
  await person.page.getByTestId(`conversation-${action}`).click()
}

/** The messenger's list. It finds pages that hang or break, and repeated requests. */
export default {
  prepare({ service, userId }) {
    for (const agentId of ['10001', QUIET_FRIEND]) service.state.phone.befriend(userId, agentId)
  },

  moves: {
    'look at the conversations': openList,
    pin: (person) => askRow(person, 0, 'togglePin'),
    async 'open one and come back'(person) {
      await openList(person)
      await rowsOf(person).first().getByRole('button').first().click()
      await person.page.waitForTimeout(person.chance.between(0, 1500))
      await person.page.goBack()
    },
    async 'clear or remove the quiet friend'(person) {
      await openList(person)
      const { page, service, userId } = person
      const { phone } = service.state
      phone.say(phone.friendOf(userId, QUIET_FRIEND), QUIET_FRIEND, '在吗？')
      await page.getByLabel('批量管理单聊').click()
      await page.getByTestId(`sim-qq-batch-conversation-${QUIET_FRIEND}`).getByRole('button').first().click()
      await page.getByTestId(person.chance.pick(['sim-qq-batch-remove', 'sim-qq-batch-clear'])).click()
      await page.getByTestId('sim-qq-batch-confirm').click()
    },
    async 'look for somebody'(person) {
      await openList(person)
      await person.page.getByTestId('sim-qq-message-search').fill('不在这里')
      await person.page.getByTestId('sim-qq-message-search-clear').click()
    },
  },
} satisfies StormPart
