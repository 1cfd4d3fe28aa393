import { readTransferCard, transferCard } from '#service/world/coinTransfers'
import { tapAndCheck } from './storm/claims'
import type { Person, StormPart } from './storm/person'
import { tapBack } from './storm/taps'
import { wordsIn, write } from './storm/words'

const AGENTS = ['10001', '10002', '10004', '10005']
const COURSES = ['', '', '', '', '#慢 6 ', '#拒绝 40201 ', '#拒绝 500 ']
/** Commands that tell the stand-in what to do with a transfer. */
const FATES = ['', '', '#退回 ', '#等待 ', '#回礼 ']

const input = ({ page }: Person) => page.getByTestId('group-input')
const phoneOf = ({ service }: Person) => service.state.phone
const firstGroup = (person: Person) => phoneOf(person).groupsOf(person.userId)[0]

/** Opens a group from the list, because it can't be opened by its address. */
async function open(person: Person, groupId = firstGroup(person)?.id) {
  const { page } = person
  await page.goto('/dezIV')
  const row = page.getByTestId(`sim-qq-batch-conversation-${groupId}`).getByRole('button').first()
  await page.getByTestId('micro-chat-list').waitFor()
  // groups are at the end of the list, where rows are only drawn when they are near
  await page.mouse.move(195, 500)
  for (let swipes = 0; swipes < 20 && !(await row.isVisible()); swipes++) {
    await page.mouse.wheel(0, 400)
    await page.waitForTimeout(100)
  }
  await row.click()
  await input(person).waitFor()
  person.note('  in the group')
}

async function beInGroup(person: Person) {
  if (new URL(person.page.url()).pathname !== '/dezIVGroup') await open(person)
}

async function say(person: Person) {
  await beInGroup(person)
  const isEmpty = (await input(person).inputValue()) === ''
  await write(person, input(person), isEmpty ? person.chance.pick(COURSES) : ' ')
  person.count('answers', 1)
  await person.page.getByTestId('group-send').click()
}

async function openMenu(person: Person) {
  await beInGroup(person)
  await person.page.getByTestId('group-message').first().locator('p').last().click({ button: 'right' })
  return person.page.getByTestId('group-message-menu')
}

async function openSettings(person: Person) {
  await beInGroup(person)
  await person.page.getByLabel('群设置').click()
  await person.page.getByTestId('group-invite').waitFor()
}

const openFriend = async ({ page, chance }: Person) => {
  await page.goto(`/dezIVChat?model_id=${chance.pick(AGENTS)}`)
  await page.getByTestId('micro-chat-input').waitFor()
}

/** Transfers are recognized by their remarks. */
async function sendCoins(person: Person) {
  const { page, chance } = person
  await openFriend(person)
  await page.getByLabel('更多功能').click()
  await page.getByText('转账', { exact: true }).click()
  await page.getByTestId('transfer-amount').fill(String(Math.round(chance.between(1, 9))))
  await page.getByTestId('transfer-remark').fill(chance.pick(FATES) + person.newWords())
  await page.getByTestId('transfer-confirm').click({ clickCount: 2 })
}

/** Groups of the phone's messenger, and the coins that friends send each other. */
export default {
  prepare(person) {
    const { service, userId } = person
    const phone = phoneOf(person)
    for (const id of AGENTS) phone.befriend(userId, id)
    const group = phone.makeGroup(userId, '风暴眼', AGENTS.slice(0, 3))
    for (const id of AGENTS.slice(0, 3)) phone.say(group, id, '来了。')
    person.count('groups', phone.groupsOf(userId).length)
    service.state.people.get(userId)?.purse.book('virtual', 5000, '开户')
  },

  moves: {
    say,
    async 'say and read'(person) {
      await say(person)
      await person.page.waitForTimeout(person.chance.between(500, 4000))
    },
    async 'say and leave at once'(person) {
      await say(person)
      await person.page.goto('/home')
    },
    async 'type and leave'(person) {
      await beInGroup(person)
      await write(person, input(person), ' ')
      await tapBack(person)
    },
    async 'delete a message'(person) {
      const menu = await openMenu(person)
      const { messages = [] } = firstGroup(person) ?? {}
      for (const { text } of messages) person.forget(text)
      await menu.getByText('删除').click()
    },
    async 'rename the group'(person) {
      await openSettings(person)
      await person.page.getByText('群聊名称').click()
      const name = `风暴眼 ${person.count('names', 1)}`
      await person.page.getByTestId('change-text').fill(name)
      await tapAndCheck(person, person.page.getByTestId('change-text-save'), {
        told: person.page.getByText('群聊名称已更新'),
        isTrue: () =>
          phoneOf(person)
            .groupsOf(person.userId)
            .some((group) => group.name === name),
      })
    },
    async 'let somebody in'(person) {
      await openSettings(person)
      await person.page.getByTestId('group-invite').click()
      await person.page.getByRole('dialog').locator('li button').first().click()
      await person.page.getByTestId('group-invite-confirm').click()
    },
    async 'send somebody away'(person) {
      await openSettings(person)
      await person.page.getByLabel(/^移除/).first().click()
      await person.page.waitForTimeout(650)
      await person.page.getByTestId('group-confirm').click()
    },
    async 'make a group'(person) {
      await person.page.goto('/dezIVCreateGroup')
      for (const index of [0, 1]) await person.page.getByTestId('create-group-agent').nth(index).click()
      person.count('groups', 1)
      const create = person.page.getByTestId('create-group-button')
      await create.click({ clickCount: 2 })
      const isMade = await input(person)
        .waitFor({ timeout: 3000 })
        .then(
          () => true,
          () => false,
        )
      if (isMade) return
      // after a lost answer the person may choose other members
      await person.page.getByTestId('create-group-agent').nth(2).click()
      await create.click()
      await input(person).waitFor()
    },
    'send coins': sendCoins,
    async 'send coins and leave'(person) {
      await sendCoins(person)
      await person.page.goto('/home')
    },
    async 'take coins'(person) {
      const { page, service, userId, chance } = person
      const phone = phoneOf(person)
      const agentId = chance.pick(AGENTS)
      const gift = transferCard(service.state.nextId(), 'AGENT', 7, '给你的')
      phone.say(phone.friendOf(userId, agentId), agentId, '给你的', gift)
      await page.goto(`/dezIVChat?model_id=${agentId}`)
      await page.getByText('给你的').last().click()
      await page.getByTestId('transfer-receive').click({ clickCount: 2 })
      await page.getByTestId('transfer-detail').waitFor({ state: 'detached' })
    },
  },

  /** Opens each group, which makes the app ask for the outcome of unfinished messages. */
  async settle(person) {
    for (const { id } of phoneOf(person).groupsOf(person.userId)) {
      await open(person, id)
      await person.page.waitForTimeout(3500)
    }
  },

  texts(person) {
    const phone = phoneOf(person)
    return [
      ...phone
        .groupsOf(person.userId)
        .flatMap(({ messages }) => messages.flatMap(({ from, text }) => (from === person.userId ? text : []))),
      ...phone.draftsOf(person.userId).flatMap(({ draftType, content }) => (draftType === 'GROUP' ? content : [])),
    ]
  },

  balance(person) {
    const phone = phoneOf(person)
    const purse = person.service.state.people.get(person.userId)?.purse
    const ledger = purse?.ledger() ?? []
    const faults: string[] = []

    const paid = ledger.filter(({ reason }) => reason === '微聊').length
    if (paid > person.count('answers')) faults.push(`paid for ${paid} answers, asked for ${person.count('answers')}`)
    const groups = phone.groupsOf(person.userId).length
    if (groups > person.count('groups')) faults.push(`${groups} groups, wanted ${person.count('groups')}`)

    const cards = phone
      .friendsOf(person.userId)
      .flatMap(({ messages }) => messages.flatMap((message) => readTransferCard(message) ?? []))
    const sent = cards.filter(({ transferFromType }) => transferFromType === 'USER')
    const remarks = sent.flatMap(({ remark }) => wordsIn(remark))
    const doubled = remarks.filter((words, index) => remarks.indexOf(words) !== index)
    faults.push(...doubled.map((words) => `sent twice: ${words}`))

    // sent and not returned coins, compared with received ones
    const sumOf = (some: typeof cards) => some.reduce((sum, { amount }) => sum + amount, 0)
    const spent = sumOf(sent.filter(({ transferStatus }) => ['WAITING', 'ACCEPTED'].includes(transferStatus)))
    const taken = sumOf(cards.filter((card) => card.transferFromType === 'AGENT' && card.transferStatus === 'ACCEPTED'))
    // includes transfers from before the storm, because the chats also contain them
    const booked = (purse?.bill('virtual') ?? [])
      .filter(({ reason }) => reason.includes('转账'))
      .reduce((sum, { change }) => sum + change, 0)
    if (booked !== taken - spent) faults.push(`the wallet has ${booked} from transfers, the chats say ${taken - spent}`)
    return faults
  },
} satisfies StormPart
