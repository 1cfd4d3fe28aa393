import type { Person, StormPart } from './storm/person'

const AGENTS = ['10001', '10002']
/** "#…" asks the stand-in for a certain course of the reply. */
const COURSES = ['', '', '', '', '', '#未完成 ', '#断线 ', '#错误 500 ', '#拒绝 40201 ', '#思考 ']

const input = ({ page }: Person) => page.getByTestId('chat-input')
const isInChat = ({ page }: Person) => new URL(page.url()).pathname === '/chat'

async function openChat(person: Person, agentId: string) {
  const { page } = person
  if (new URL(page.url()).pathname !== '/home') await page.goto('/home')
  await page.getByRole('button', { name: '消息', exact: true }).click()
  // What failed in bad weather is tried again by hand.
  const chat = page.getByTestId(`chat_${agentId}`)
  const again = page.getByRole('button', { name: /^(重试|重新加载)$/ }).first()
  await chat.or(again).first().waitFor()
  if (!(await chat.isVisible())) await again.click()
  await chat.click()
  await input(person).waitFor()
  person.note(`  in the chat with ${agentId}`)
}

const beInChat = async (person: Person) => isInChat(person) || (await openChat(person, person.chance.pick(AGENTS)))

/** Behind what lies in the input already, as a person would. */
async function type(person: Person, text: string) {
  await input(person).press('ControlOrMeta+End')
  await person.page.keyboard.insertText(text)
  person.typed(text)
}

async function say(person: Person) {
  await beInChat(person)
  const isEmpty = (await input(person).inputValue()) === ''
  await type(person, `${isEmpty ? person.chance.pick(COURSES) : ' '}${person.newWords()}`)
  await person.page.getByTestId('send_btn').click()
  person.count('asked', 1)
}

/** What is paid for beside replies: how its bill begins, and who has asked for it. */
const TOOLS = { command: '指令', idea: '灵感回复', speech: '语音播放' }

const back = ({ page }: Person) => page.goBack()

export default {
  /** Only chats that have begun stand in the list. */
  prepare({ service, userId }) {
    for (const agentId of AGENTS) service.state.chatOf(userId, agentId)
  },

  moves: {
    say,
    async 'say and read'(person) {
      await say(person)
      await person.page.waitForTimeout(person.chance.between(500, 3000))
    },
    async 'say and leave at once'(person) {
      await say(person)
      await back(person)
    },
    async 'say and close the app'(person) {
      await say(person)
      await person.page.goto('/home')
    },
    async 'type and leave'(person) {
      await beInChat(person)
      await type(person, ` ${person.newWords()}`)
      await back(person)
    },
    async 'go on'(person) {
      await beInChat(person)
      await person.page.getByTestId('chat-continue').click()
      person.count('asked', 1)
    },
    async 'try again'(person) {
      await beInChat(person)
      await person.page.getByTestId('send-again').first().click()
      person.count('asked', 1)
    },
    async 'run a command'(person) {
      await openChat(person, '10001')
      await person.page.locator('[data-testid^=command-chip-]').first().click()
      await person.page.getByTestId('command-run').click()
      person.count('command', 1)
    },
    async 'look for words'(person) {
      await beInChat(person)
      await person.page.getByLabel('灵感').click()
      await person.page.getByTestId('inspiration-generate').click()
      person.count('idea', 1)
    },
    async listen(person) {
      await beInChat(person)
      await person.page.getByTestId('voice-play').last().click()
      person.count('speech', 1)
    },
    async 'open the other chat'(person) {
      await openChat(person, person.chance.pick(AGENTS))
    },
    async 'use another tab'(person) {
      const tabs = person.context.pages()
      if (tabs.length < 2) {
        person.page = await person.context.newPage()
        await person.page.goto('/home')
      } else person.page = tabs.find((tab) => tab !== person.page) ?? person.page
    },
  },

  /** An open chat asks about everything that was left open there. */
  async settle(person) {
    for (const agentId of AGENTS) {
      await openChat(person, agentId)
      await person.page.waitForTimeout(1000)
      await person.page.locator('[role=log][aria-busy=false]').waitFor({ timeout: 60_000 })
    }
  },

  texts: ({ service, userId }) =>
    service.state.chats
      .filter((chat) => chat.userId === userId && AGENTS.includes(chat.agentId))
      .flatMap(({ messages }) => messages.map(({ text }) => text)),

  balance(person) {
    const ledger = person.service.state.people.get(person.userId)?.purse.ledger('energy') ?? []
    const paid = ledger.filter(({ reason }) => reason === '聊天回复').length
    const asked = person.count('asked')
    const faults = paid > asked ? [`paid for ${paid} replies, asked for ${asked}`] : []
    for (const [tool, bill] of Object.entries(TOOLS)) {
      const bills = ledger.filter(({ reason }) => reason.startsWith(bill)).length
      if (bills > person.count(tool))
        faults.push(`paid ${bills} times for a ${tool}, asked ${person.count(tool)} times`)
    }
    return faults
  },
} satisfies StormPart
