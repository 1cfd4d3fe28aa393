/*
 * Wanders through the message list, a chat, the search and an old chat's export. The moves share
 * no state of their own, and those that need the list open its tab first. Nothing is counted or
 * settled here.
 */
import { openChat } from './storm/chats'
import type { Person, StormPart } from './storm/person'

async function openTab({ page }: Person) {
  if (new URL(page.url()).pathname !== '/home') await page.goto('/home')
  await page.getByText('消息', { exact: true }).last().click()
  // Waits for a row, so that the moves that follow don't count or click in an empty list.
  await page
    .getByTestId(/^chat_/)
    .first()
    .waitFor()
}

async function askRow(person: Person, action: string) {
  await openTab(person)
  const rows = person.page.getByTestId(/^chat_/)
  // Picks among the first five rows at most. With 8 rows the draw runs from 0 to 5, and 3.7 gives
  // index 3.
  const index = Math.floor(person.chance.between(0, Math.min(5, await rows.count())))
  await rows.nth(index).click({ button: 'right' })
  await person.page.getByTestId(action).click()
}

/** Nothing is written here. It finds pages that hang or break, and repeated requests. */
export default {
  moves: {
    'look at the messages': openTab,
    pin: (person) => askRow(person, 'chat-row-action-pin'),
    async 'open a chat and come back'(person) {
      await openChat(person, '10002')
      // The random pause lets the return hit the chat at different stages of loading.
      await person.page.waitForTimeout(person.chance.between(0, 1500))
      await person.page.goBack()
    },
    async 'look for somebody'(person) {
      await openTab(person)
      await person.page.getByRole('button', { name: '搜索', exact: true }).click()
      await person.page.getByPlaceholder('搜索聊天或角色').fill('不在这里')
      await person.page.getByText('取消', { exact: true }).click()
    },
    async 'read and export an old chat'(person) {
      await person.page.goto('/delistedChat?model_id=10990')
      await person.page.getByTestId('delisted-chat-export').click()
      await person.page
        .getByTestId(/^chat-export-button/)
        .first()
        .click()
    },
  },
} satisfies StormPart
