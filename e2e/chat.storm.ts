/*
 * Gives the storm its random moves in two chats: writing, leaving, paying for extras, deleting,
 * and switching between tabs. While they run, the moves count what they ask for, and they forget
 * texts that may rightly disappear. The checks rest on these notes: one function lists the texts
 * that the service and the gifts hold, another compares the bills with the requests. A move that
 * asks for a reply must therefore count it, and one that deletes text must forget it.
 */
import { givenGifts } from '#service/shared/money/givenGifts'
import { chatInFront, openChat, settleChat, textsWith } from './storm/chats'
import type { Person, StormPart } from './storm/person'
import { tapIfThere } from './storm/taps'
import { balanceWishes, countBills, wish } from './storm/wishes'
import { write } from './storm/words'

const AGENTS = ['10001', '10002']
/** Commands that make the stand-in's reply fail or behave differently. */
const COURSES = ['', '', '', '', '', '#未完成 ', '#断线 ', '#错误 500 ', '#拒绝 40201 ', '#思考 ']

/** Only visible elements, because one chat may cover another. */
const inFront = ({ page }: Person, testId: string) => page.getByTestId(testId).filter({ visible: true })
const input = (person: Person) => inFront(person, 'chat-input')
async function beInChat(person: Person) {
  // With no chat in front the empty string isn't an agent either, so one of the two chats is
  // opened at random.
  if (!AGENTS.includes(chatInFront(person) ?? '')) await openChat(person, person.chance.pick(AGENTS))
}

async function say(person: Person) {
  await beInChat(person)
  // Text that couldn't be sent may be back in the input. New words then follow it after a space,
  // and a command is only put before them when the input is empty.
  const isEmpty = (await input(person).inputValue()) === ''
  await write(person, input(person), isEmpty ? person.chance.pick(COURSES) : ' ')
  await inFront(person, 'send_btn').click()
  // Counts the request whether or not a reply comes, which makes the count an upper limit for the
  // bills.
  person.count('replies', 1)
}

/** Deletes text that came back because it couldn't be sent. */
async function emptyInput(person: Person) {
  // Must read the input before the next line empties it, or there would be nothing left to forget.
  person.forget(await input(person).inputValue())
  await input(person).fill('')
}

/** Taps a button that only some replies have. If there is none, it first asks for such a reply. */
async function tapUnderReply(person: Person, testId: string, course = '') {
  await beInChat(person)
  const button = inFront(person, testId).last()
  // Asking for a suitable reply first counts as one request and the tap below as another, so this
  // way adds 2 and the direct way adds 1.
  if (!(await button.isVisible())) {
    // Without leftovers in the input, the command stands at the beginning of the message.
    await emptyInput(person)
    await write(person, input(person), course)
    await inFront(person, 'send_btn').click()
    person.count('replies', 1)
    await button.waitFor()
  }
  person.count('replies', 1)
  await button.click()
}

/** Opens the agent's page from a chat, and from there the same chat again: by its button or by a notice. */
async function openOnceMore(person: Person) {
  const { page, service, userId } = person
  // Must be read while the chat is still in front, because the next tap opens the agent's page.
  const agentId = chatInFront(person)
  await inFront(person, 'chat-agent').click()
  const start = page.getByTestId('agent-info-primary-enter')
  await start.waitFor()
  if (person.chance.pick([true, false])) {
    service.push(userId, { type: 'chat_message', model_id: agentId, sender_name: '沈砚', content: '灯还亮着。' })
    await page.getByRole('button', { name: '灯还亮着。' }).click()
  } else await start.click()
  await input(person).waitFor()
}

/** Other things that cost something, with the beginning of their bills. */
const BILLS = { command: '指令', idea: '灵感回复', speech: '语音播放', retell: '换个说法', gift: '送出礼物' }

const back = ({ page }: Person) => page.goBack()

/** The current messages may disappear, also those that weren't sent, but not those written later. */
async function forgetChat({ page, service, userId, readDevice, forget }: Person, agentId: string) {
  // Has to run before the deletion is confirmed, since it reads the texts from the service while
  // they are still there.
  for (const { text } of service.state.chatOf(userId, agentId).messages) forget(text)
  // Messages that wait to be sent exist only on the device. Their entries are JSON inside a JSON
  // string, hence the two parses, and only those whose place begins with this agent's id are
  // forgotten.
  for (const [key, entry] of await readDevice(page))
    if (key.startsWith('outbox_v1:') && JSON.parse(JSON.parse(entry)).place.startsWith(agentId)) forget(entry)
}

/**
 * Returns the chosen agent, because a caller that deletes messages must know whose texts to
 * forget.
 */
async function openTools(person: Person): Promise<string> {
  const agentId = person.chance.pick(AGENTS)
  await openChat(person, agentId)
  // the tools are only there when the input is empty
  await emptyInput(person)
  await person.page.getByTestId('plus_btn').click()
  return agentId
}

const giftsOf = ({ service, userId }: Person) => givenGifts(service.state).filter(({ user }) => user.id === userId)

/** Half of the time, leaves before the end. */
const leaveOrStay = async (person: Person) => person.chance.pick([true, false]) && (await back(person))

export default {
  /** Begins the chats, so that they are in the list. */
  prepare({ service, userId }) {
    for (const agentId of AGENTS) service.state.chatOf(userId, agentId)
    service.state.people.get(userId)?.purse.book('copper', 2000, '风暴')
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
      await write(person, input(person), ' ')
      await back(person)
    },
    async 'open the same chat twice'(person) {
      await beInChat(person)
      if (person.chance.pick([true, false])) await write(person, input(person), ' ')
      await openOnceMore(person)
      await say(person)
      await person.page.waitForTimeout(person.chance.between(0, 2000))
      if (person.chance.pick([true, false])) await write(person, input(person), ' ')
      await back(person)
      // Two steps back undo the two openings, that of the agent's page and that of the second
      // chat.
      await back(person)
      await person.page.waitForTimeout(500)
    },
    'go on': (person) => tapUnderReply(person, 'chat-continue'),
    'try again': (person) => tapUnderReply(person, 'send-again', '#未完成 '),
    'run a command': (person) =>
      wish(person, {
        bill: BILLS.command,
        open: () => openChat(person, '10001'),
        button: person.page.locator('[data-testid^=command-chip-]').first(),
        confirm: () => person.page.getByTestId('command-run').click(),
        outcome: '[data-testid=command-result]',
        isAdded: true,
      }),
    'look for words': (person) =>
      wish(person, {
        bill: BILLS.idea,
        async open() {
          // The commands are tried in the chat of the first agent, but this and the other wording
          // in that of the second.
          await openChat(person, '10002')
          await person.page.getByLabel('灵感').click()
        },
        button: person.page.getByTestId('inspiration-generate'),
        outcome: '[data-testid=inspiration-item]',
      }),
    async 'put it otherwise'(person) {
      const { page } = person
      const sheet = page.getByTestId('retell-sheet')
      await wish(person, {
        bill: BILLS.retell,
        async open() {
          await openChat(person, '10002')
          // The button may be missing, and then nothing is tapped here.
          await tapIfThere(page.getByTestId('chat-retell'))
        },
        button: sheet.getByText(/^(生成重说回复|重新生成|重试)$/),
        outcome: '[data-testid=retell-sheet] ol button',
      })
      // Half of the time the new wording is paid for but not used. Otherwise the first one is
      // chosen and sent.
      if (person.chance.pick([true, false])) return
      await sheet.locator('ol button').first().click()
      await page.getByTestId('retell-send').click()
    },
    async 'give something'(person) {
      const { page } = person
      await openTools(person)
      await page.getByText('送礼物').click()
      const words = page.getByTestId('gift-message')
      await words.waitFor()
      // text that came back belongs to a gift that wasn't sent yet
      if ((await words.inputValue()) === '') await words.fill(person.newWords())
      // The second click comes while the first may still be under way. The balance then demands
      // exactly as many bills as gifts.
      await page.getByTestId('gift-send').click({ clickCount: 2 })
      await leaveOrStay(person)
    },
    async 'clear the chat'(person) {
      const agentId = await openTools(person)
      await person.page.getByText('清空消息').click()
      // Comes before the confirmation, after which the service may no longer have the messages to
      // be forgotten.
      await forgetChat(person, agentId)
      await person.page.getByTestId('chat-clear-confirm').click()
      await leaveOrStay(person)
    },
    async 'take it back'(person) {
      const agentId = person.chance.pick(AGENTS)
      await openChat(person, agentId)
      const replies = person.page.locator('[data-testid=chat-message][data-role=ai]')
      await replies.last().click({ button: 'right' })
      await person.page.getByText('回溯', { exact: true }).click()
      await forgetChat(person, agentId)
      await person.page.getByTestId('chat-rewind-confirm').click()
      await leaveOrStay(person)
    },
    async listen(person) {
      await beInChat(person)
      await tapIfThere(person.page.getByTestId('voice-play').last())
      // Counted under the beginning of its bill, the same key that the balance passes on for
      // comparison.
      person.count(BILLS.speech, 1)
    },
    async 'open the other chat'(person) {
      await openChat(person, person.chance.pick(AGENTS))
    },
    async 'use another tab'(person) {
      // Both tabs belong to one browser context and so share its storage. The first use opens a
      // second tab, later ones switch between the two, and the moves that follow go on in the
      // chosen one.
      const tabs = person.context.pages()
      if (tabs.length < 2) {
        person.page = await person.context.newPage()
        await person.page.goto('/home')
      } else person.page = tabs.find((tab) => tab !== person.page) ?? person.page
    },
  },

  async settle(person) {
    for (const agentId of AGENTS) {
      await openChat(person, agentId)
      await settleChat(person)
    }
  },

  /** Gifts are recognized by their messages. */
  texts: (person) => [...textsWith(person, AGENTS), ...giftsOf(person).map(({ message }) => message)],

  balance(person) {
    const ledger = person.service.state.people.get(person.userId)?.purse.ledger() ?? []
    const paid = ledger.filter(({ reason }) => reason === '聊天回复').length
    const asked = person.count('replies')
    // Only too many bills are a fault, because replies may fail without being paid for: 9 paid of
    // 12 asked is fine, 13 of 12 is not.
    const faults = paid > asked ? [`paid for ${paid} replies, asked for ${asked}`] : []
    const gifts = giftsOf(person).length
    const bills = countBills(person, BILLS.gift)
    // Unlike replies, gifts must match in both directions: neither a bill without a gift nor a
    // gift without a bill is allowed.
    if (bills !== gifts) faults.push(`paid for ${bills} gifts, gave ${gifts}`)
    faults.push(...balanceWishes(person, [BILLS.command, BILLS.idea, BILLS.speech, BILLS.retell]))
    return faults
  },
} satisfies StormPart
