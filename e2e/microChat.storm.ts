/*
 * Random moves in the messenger's two agent chats, followed by a comparison of what was paid with
 * what was asked for. A move first makes sure that a chat is open, then writes, pokes, sends a
 * sticker or leaves halfway. Moves that may cost something raise a counter just before the tap,
 * and `balance` holds these counters against the reasons in the purse's ledger. `settle` visits
 * both chats and waits until their logs are quiet, while `texts` collects what the user has
 * written, sent or not.
 */
import type { Person, StormPart } from './storm/person'
import { tapBack } from './storm/taps'
import { write } from './storm/words'

const AGENTS = ['10001', '10002']
/** Commands that make the stand-in's answer fail or behave differently. */
const COURSES = ['', '', '', '', '#手误 ', '#犹豫 ', '#慢 6 ', '#拒绝 40201 ', '#拒绝 500 ']

const input = ({ page }: Person) => page.getByTestId('micro-chat-input')

async function open(person: Person, agentId: string) {
  await person.page.goto(`/dezIVChat?model_id=${agentId}`)
  await input(person).waitFor()
  person.note(`  in the messenger with ${agentId}`)
}

async function beInChat(person: Person) {
  // Only the path is compared, so somebody who is already in one of the two chats stays there,
  // whichever it is.
  const { pathname } = new URL(person.page.url())
  if (pathname !== '/dezIVChat') await open(person, person.chance.pick(AGENTS))
}

async function say(person: Person) {
  await beInChat(person)
  // Text may be left from an earlier try. A command is picked only for an empty field, so that a
  // second one isn't mixed into words that are already there.
  const isEmpty = (await input(person).inputValue()) === ''
  await write(person, input(person), isEmpty ? person.chance.pick(COURSES) : ' ')
  // the button is missing while the agent answers: then the text stays in the field
  person.count('answers', 1)
  // The count has gone up by now, even if this click times out. That is harmless, because
  // `balance` accepts fewer payments than requests, whereas a message sent without being counted
  // would look like a double charge.
  await person.page.getByTestId('send').click()
}

/** Chats of the phone's messenger. */
export default {
  prepare({ service, userId }) {
    for (const agentId of AGENTS) service.state.phone.befriend(userId, agentId)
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
      await beInChat(person)
      await write(person, input(person), ' ')
      if (person.chance.pick([true, false])) await person.page.goto('/home')
      else await tapBack(person)
    },
    async 'open the other chat'(person) {
      await open(person, person.chance.pick(AGENTS))
    },
    async 'pull for news'(person) {
      await beInChat(person)
      await person.page.getByLabel('更多功能').click()
      await person.page.getByTestId('micro-chat-messages').click({ position: { x: 5, y: 5 } })
    },
    async 'send a sticker'(person) {
      await beInChat(person)
      await person.page.getByLabel('表情包').click()
      await person.page.getByLabel('猫猫日常').click()
      const sticker = person.page.getByTestId('sticker-panel').getByLabel('加油', { exact: true })
      await sticker.waitFor()
      person.count('answers', 1)
      await sticker.click()
    },
    async poke(person) {
      await beInChat(person)
      person.count('reactions', 1)
      await person.page.locator('header').getByLabel('的资料').first().dblclick()
    },
    async 'delete what has failed'(person) {
      await beInChat(person)
      const failed = person.page.getByTestId('micro-chat-message').filter({ hasText: '发送失败' }).last()
      // `isVisible` doesn't wait, so the move simply ends when no message has failed.
      if (!(await failed.isVisible())) return
      // On this axis, position 1 is the nearest sibling before the `small` element, so the right
      // click lands on what stands directly in front of it.
      await failed.locator('small').locator('xpath=preceding-sibling::*[1]').click({ button: 'right' })
      await person.page.getByTestId('message-actions').getByRole('button', { name: '删除' }).click()
    },
    async 'use another tab'(person) {
      // A new tab is opened only while there are fewer than two. Otherwise the person switches to
      // another existing one, and all later moves use that page.
      const tabs = person.context.pages()
      if (tabs.length < 2) {
        person.page = await person.context.newPage()
        await open(person, person.chance.pick(AGENTS))
      } else person.page = tabs.find((tab) => tab !== person.page) ?? person.page
    },
  },

  /** Opens each chat, which makes the app ask for the outcome of unfinished messages. */
  async settle(person) {
    for (const agentId of AGENTS) {
      await open(person, agentId)
      await person.page.waitForTimeout(2500)
      // A log that hasn't begun to load would match at once, so the pause before this line gives
      // the request time to start.
      await person.page.locator('[role=log][aria-busy=false]').waitFor()
      await person.page.waitForTimeout(1000)
    }
  },

  texts({ service, userId }) {
    const { phone } = service.state
    return [
      ...phone.friendsOf(userId).flatMap(({ messages }) => messages.filter(({ from }) => from === userId)),
      ...phone.draftsOf(userId).flatMap(({ draftType, content }) => (draftType === 'CHAT' ? { text: content } : [])),
    ].map(({ text }) => text)
  },

  balance({ service, userId, count }) {
    const ledger = service.state.people.get(userId)?.purse.ledger() ?? []
    const paid = (beginning: string) => ledger.filter(({ reason }) => reason.startsWith(beginning)).length
    // Answers need the exact reason, because the reason for reactions begins with the same two
    // characters and a prefix test would count both.
    const bills = [
      { what: 'answers', times: ledger.filter(({ reason }) => reason === '微聊').length, asked: count('answers') },
      { what: 'reactions', times: paid('微聊回复'), asked: count('reactions') },
    ]
    // Only too many payments are a fault: 3 paid of 4 asked passes, since a request can be
    // refused, but 5 paid of 4 asked is reported.
    return bills.flatMap(({ what, times, asked }) =>
      times > asked ? [`paid for ${times} ${what} in the messenger, asked for ${asked}`] : [],
    )
  },
} satisfies StormPart
