/*
 * Plays a user who talks to one agent and keeps switching between saved conversations with it. The
 * moves share small helpers that first bring the chat to the front, then open its settings and the
 * list of archives. At the end, settling visits the conversations one after another, and the texts
 * of the chat are handed over for checking. Messages sent are counted as expected replies.
 */
import { chatInFront, openChat, settleChat, textsWith } from './storm/chats'
import type { Person, StormPart } from './storm/person'
import { write } from './storm/words'

const AGENT = '10004'

async function beInChat(person: Person) {
  // Skips the navigation when the chat is already in front, so a move can act on the page just as
  // the previous move left it.
  if (chatInFront(person) !== AGENT) await openChat(person, AGENT)
}

async function openArchives(person: Person) {
  await beInChat(person)
  await person.page.getByRole('button', { name: '聊天设置' }).click()
  await person.page.getByTestId('chat-archives').click()
  await person.page.getByTestId('archive-new').waitFor()
}

async function beginAnew(person: Person) {
  await openArchives(person)
  await person.page.getByTestId('archive-new').click()
  await person.page.getByTestId('archive-name-confirm').click()
}

async function say(person: Person) {
  await beInChat(person)
  await write(person, person.page.getByTestId('chat-input'), ' ')
  await person.page.getByTestId('send_btn').click()
  person.count('replies', 1)
}

/** Several conversations with the same agent. A message must never appear in another one. */
export default {
  moves: {
    'say something to the keeper': say,
    'begin a new conversation': beginAnew,
    async 'return to another conversation'(person) {
      const { service, userId } = person
      // With fewer than two archives there is nothing to switch to, so another conversation is
      // begun first.
      if ((service.state.chatOf(userId, AGENT).archives?.length ?? 0) < 2) await beginAnew(person)
      await openArchives(person)
      await person.page
        .getByTestId('archives-sheet')
        .getByRole('button', { name: /条消息/ })
        .last()
        .click()
      await person.page.getByRole('button', { name: '切换', exact: true }).click()
    },
    async 'say something and change the conversation'(person) {
      // The new conversation begins without waiting for the reply, which may therefore arrive when
      // another one is open.
      await say(person)
      await beginAnew(person)
    },
  },

  /** Opens each conversation, which makes the app ask for the outcome of unfinished messages. */
  async settle(person) {
    const { page, service, userId } = person
    await openChat(person, AGENT)
    await settleChat(person)
    for (const { name, messages } of service.state.chatOf(userId, AGENT).archives ?? []) {
      // The open conversation shares its message array with the chat, so comparing identity finds
      // it. The comparison is made afresh in each round because every switch changes the open one.
      if (messages === service.state.chatOf(userId, AGENT).messages) continue
      await openArchives(person)
      const sheet = page.getByTestId('archives-sheet')
      await sheet
        .getByRole('button', { name: `${name} ` })
        .first()
        .click()
      await page.getByRole('button', { name: '切换', exact: true }).click()
      // Settling before the sheet has gone could act on the page while the switch is still under
      // way.
      await sheet.waitFor({ state: 'detached' })
      await settleChat(person)
    }
  },

  texts: (person) => textsWith(person, [AGENT]),
} satisfies StormPart
