import type { Person, StormPart } from './storm/person'

const AGENT = '10004'

const isInChat = ({ page }: Person) => new URL(page.url()).pathname === '/chat'

async function beInChat(person: Person) {
  const { page, service, userId } = person
  if (isInChat(person)) return
  if (new URL(page.url()).pathname !== '/home') await page.goto('/home')
  const content = `灯塔 ${person.count('lights', 1)}`
  const notice = { type: 'chat_message', model_id: AGENT, sender_name: '他', content }
  for (let tries = 0; tries < 20 && !service.push(userId, notice); tries++) await page.waitForTimeout(200)
  await page.getByRole('button', { name: content }).click()
  await page.getByTestId('chat-input').waitFor()
}

async function openArchives(person: Person) {
  await beInChat(person)
  await person.page.getByRole('button', { name: '聊天设置' }).click()
  await person.page.getByTestId('chat-archives').click()
  await person.page.getByTestId('archive-new').waitFor()
}

async function say(person: Person) {
  await beInChat(person)
  await person.page.getByTestId('chat-input').press('ControlOrMeta+End')
  await person.page.keyboard.insertText(` ${person.newWords()}`)
  await person.page.getByTestId('send_btn').click()
  person.count('asked', 1)
}

/** Several conversations with one agent: what is said in one must never turn up in another. */
export default {
  moves: {
    'say something to the keeper': say,
    async 'begin a new conversation'(person) {
      await openArchives(person)
      await person.page.getByTestId('archive-new').click()
      await person.page.getByTestId('archive-name-confirm').click()
    },
    async 'return to another conversation'(person) {
      await openArchives(person)
      await person.page
        .getByTestId('archives-sheet')
        .getByRole('button', { name: /条消息/ })
        .last()
        .click()
      await person.page.getByRole('button', { name: '切换', exact: true }).click()
    },
    async 'say something and change the conversation'(person) {
      await say(person)
      await openArchives(person)
      await person.page.getByTestId('archive-new').click()
      await person.page.getByTestId('archive-name-confirm').click()
    },
  },

  /** An open conversation asks about everything that was left open there: each is opened once. */
  async settle(person) {
    const { page, service, userId } = person
    await page.goto('/home')
    await beInChat(person)
    for (const { name } of service.state.chatOf(userId, AGENT).archives ?? []) {
      await openArchives(person)
      const row = page
        .getByTestId('archives-sheet')
        .getByRole('button', { name: `${name} `, exact: false })
        .first()
      if (await row.isEnabled()) {
        await row.click()
        await page.getByRole('button', { name: '切换', exact: true }).click()
        await page.getByTestId('archives-sheet').waitFor({ state: 'detached' })
      } else await page.goto('/home').then(() => beInChat(person))
      await page.waitForTimeout(1000)
      await page.locator('[role=log][aria-busy=false]').waitFor({ timeout: 60_000 })
    }
  },

  texts({ service, userId }) {
    const { messages, archives } = service.state.chatOf(userId, AGENT)
    return (archives ?? [{ messages }]).flatMap((archive) => archive.messages.map(({ text }) => text))
  },
} satisfies StormPart
