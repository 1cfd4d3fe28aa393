import { liveShow } from '#service/shared/agents/liveShow'
import { liveRoomOf } from '#service/shared/liveRooms'
import type { Agent } from '#service/world/records'
import { checkClaim } from './storm/claims'
import type { Person, StormPart } from './storm/person'
import { tapIfThere } from './storm/taps'

const ROOM = '10039'

const roomOf = ({ service }: Person) => liveRoomOf(service.state, service.state.agents.get(ROOM) as Agent)
const coinsOf = ({ service, userId }: Person) => service.state.people.get(userId)?.purse.ledger('copper') ?? []

/** Starts a lucky bag, because the streamer's own ones are too rare. */
function dropBag(person: Person) {
  const room = roomOf(person)
  const bag = { coins: 60, places: 3, condition: 'ANY', conditionText: '', source: 'AI' } as const
  const { state, faults } = person.service
  if (!room.bag) liveShow({ state, faults, now: Date.now }).openBag(room, bag, 30)
}

const isAuthor = (person: Person) => roomOf(person).agent.authorId === person.userId

/** Adds coins to the pool for lucky bags, which only the room's author can do. */
async function fillPool(person: Person) {
  const { page, chance, count } = person
  const sheet = page.getByTestId('send-lucky-bag')
  if (!(await sheet.isVisible())) await page.getByTestId('live-room-send-bag').click({ timeout: 5000 })
  const amount = page.getByTestId('lucky-bag-refill')
  if (!(await amount.isVisible())) await page.getByTestId('lucky-bag-pool').click({ timeout: 5000 })
  await amount.fill(chance.pick(['60', '100']))
  await page.getByTestId('lucky-bag-fill').click({ clickCount: 2, timeout: 5000 })
  count('fillings', 1)
}

async function joinBag(person: Person) {
  const { page, userId } = person
  dropBag(person)
  await page.getByTestId('lucky-bag').click()
  // the button is missing if the person already takes part
  await tapIfThere(page.getByTestId('lucky-bag-join')).catch(() => {})
  await checkClaim(person, {
    told: page.getByTestId('lucky-bag').getByText('已参与'),
    isTrue() {
      const { bag } = roomOf(person)
      return !bag || [...bag.joined].some(({ id }) => id === userId)
    },
  })
}

async function beInRoom(person: Person) {
  const { page } = person
  const input = page.getByTestId('live-room-input')
  if (await input.isVisible()) return
  await page.goto('/searchPage')
  await page.getByTestId('search-input').fill('深夜小馆')
  await page.getByTestId('search-input').press('Enter')
  await page.getByTestId(`search-agent-${ROOM}`).click({ timeout: 8000 })
  const choice = page.getByTestId('live-identity-public')
  await choice.or(input).first().waitFor({ timeout: 15_000 })
  if (await choice.isVisible()) await choice.click()
  await input.waitFor({ timeout: 15_000 })
}

/** Gives one gift with a double tap, which must only count once. */
async function sendGift(person: Person) {
  const { page, chance, count } = person
  await beInRoom(person)
  const sheet = page.getByTestId('live-gift-sheet')
  if (!(await sheet.isVisible())) await page.getByTestId('live-room-gift').click({ timeout: 5000 })
  await sheet.getByText(chance.pick(['心跳糖果', '许愿瓶']), { exact: true }).click({ timeout: 5000 })
  await page.getByTestId('live-gift-send').click({ clickCount: 2, timeout: 5000 })
  count('gifts', 1)
}

/** Gifts to a streamer, comments and lucky bags. */
export default {
  prepare: ({ service, userId }) => void service.state.people.get(userId)?.purse.book('copper', 20_000, '开户'),

  moves: {
    give: sendGift,
    async 'give and leave'(person) {
      await sendGift(person)
      await person.page.goto('/home')
    },
    async 'give and start anew'(person) {
      await sendGift(person)
      await person.page.reload()
    },
    async comment(person) {
      await beInRoom(person)
      await person.page.getByTestId('live-room-input').fill(person.chance.pick(['晚上好', '今晚吃什么？']))
      await person.page.getByTestId('live-room-send').click({ clickCount: 2, timeout: 5000 })
    },
    async like(person) {
      await beInRoom(person)
      await person.page.getByTestId('live-room-like').click({ clickCount: 5, timeout: 5000 })
    },
    async 'lucky bag'(person) {
      await beInRoom(person)
      await (isAuthor(person) ? fillPool(person) : joinBag(person))
    },
    async 'lucky bag and leave'(person) {
      await beInRoom(person)
      await (isAuthor(person) ? fillPool(person) : joinBag(person))
      await person.page.goto('/home')
    },
  },

  balance(person) {
    const paid = coinsOf(person).filter(({ reason }) => reason.startsWith('直播间送礼'))
    const spent = -paid.reduce((sum, { change }) => sum + change, 0)
    const gifts = roomOf(person).givers.filter((giver) => giver.person.id === person.userId)
    const given = gifts.reduce((sum, { coins }) => sum + coins, 0)
    const faults = spent === given ? [] : [`paid ${spent} coins for gifts worth ${given}`]
    if (paid.length > person.count('gifts')) faults.push(`paid for ${paid.length} gifts, sent ${person.count('gifts')}`)
    const filled = coinsOf(person).filter(({ reason }) => reason === '充值福袋池').length
    if (filled > person.count('fillings'))
      faults.push(`filled the pool ${filled} times, not ${person.count('fillings')}`)
    return faults
  },
} satisfies StormPart
