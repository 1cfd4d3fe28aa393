/*
 * Acts as a user in a couple with two agents, who sends hugs and answers, changes settings and
 * asks to part. Moves that cost something raise a shared count of attentions, and the balance
 * compares it with the energy bills. Preparation must come first, since it creates the couples
 * that the romance page is opened for. Settling sends kept answers again, and the texts then come
 * from the stored messages of the user's friends.
 */
import { checkClaim, lookUp } from './storm/claims'
import { readKept } from './storm/kept'
import type { Person, StormPart } from './storm/person'
import { tapIfThere } from './storm/taps'
import { write } from './storm/words'

const AGENTS = ['10001', '10002']
const BILL = '情侣互动'

/**
 * An agent is chosen for each call, but it has no effect if a romance page is already open: the
 * person stays with the agent shown there.
 */
async function beTogether({ page, chance }: Person, agentId = chance.pick(AGENTS)) {
  if (new URL(page.url()).pathname !== '/dezIVRomance') await page.goto(`/dezIVRomance?model_id=${agentId}`)
  await page.getByTestId('romance-answer').waitFor()
}

async function attend(person: Person, taps = 1) {
  await beTogether(person)
  // Counted before the click, so a click that fails can't leave a bill without its count. Two taps
  // count as one attention, which makes a second payment stand out.
  person.count('attentions', 1)
  const action = person.page.getByTestId(`romance-action-${person.chance.pick(['HUG', 'KISS', 'PAT'])}`)
  await action.click({ clickCount: taps })
}

async function answer(person: Person) {
  await beTogether(person)
  await person.page.getByTestId('romance-answer').click()
  const field = person.page.getByTestId('romance-answer-input')
  await field.waitFor()
  // text that came back is sent unchanged
  if ((await field.inputValue()) === '') await write(person, field)
  // A double click follows, but one answer is counted, so a second bill for it would exceed the
  // count.
  person.count('attentions', 1)
  await person.page.getByTestId('romance-answer-send').click({ clickCount: 2 })
}

/** Couples of the messenger: hugs, a question a day, and the settings of their chat. */
export default {
  prepare({ service, userId }) {
    for (const agentId of AGENTS) {
      // with so much intimacy no agent agrees to separate
      service.state.phone.befriend(userId, agentId).couple = { since: Date.now(), intimacy: 2000 }
    }
  },

  moves: {
    'a hug': attend,
    'a hug with two taps': (person) => attend(person, 2),
    async 'a hug, and away'(person) {
      await attend(person)
      // Leaves without waiting for the hug's result, so the request may still be in progress.
      await person.page.goto('/dezIV')
    },
    answer,
    async 'answer and start anew'(person) {
      await answer(person)
      await person.page.waitForTimeout(person.chance.between(0, 1500))
      await person.page.reload()
    },
    async 'ask to part'(person) {
      await beTogether(person)
      await person.page.getByTestId('romance-part').click()
      await person.page.getByTestId('romance-part-confirm').click()
    },
    async 'change what the friend does by itself'(person) {
      const { page, chance } = person
      const query = { model_id: chance.pick(AGENTS) }
      await page.goto(`/dezIVFriendSetting?model_id=${query.model_id}`)
      await page.getByTestId('friend-time').click()
      const isOn = async () => (await lookUp(person, '/deziv/proactive/setting', query)).enabled
      // Must be read before the tap, as both the expected message and the expected change depend
      // on the earlier state.
      const before = await isOn()
      await page.getByTestId('friend-proactive').click()
      // The confirmation may not appear, for which the failed tap is ignored.
      await tapIfThere(page.getByTestId('proactive-confirm')).catch(() => {})
      await checkClaim(person, {
        told: page.getByText(before ? '主动消息已关闭' : '主动消息设置已保存'),
        // The stored setting is asked for again and must be the opposite of before. If it was on,
        // the page has to say that it was turned off, and the service has to agree.
        isTrue: async () => (await isOn()) !== before,
      })
    },
    async 'look at the spark'({ page, chance }) {
      await page.goto(`/dezIVSpark?model_id=${chance.pick(AGENTS)}`)
      await page.getByTestId('spark-status-hero').click({ clickCount: 3 })
    },
  },

  /** Sends answers again that came back. None of them may be stored twice. */
  async settle(person) {
    const { page } = person
    for (const agentId of AGENTS) {
      // Up to three tries for each agent. The page is loaded anew each time, and the loop ends as
      // soon as no answer is kept for this agent.
      for (let attempt = 0; attempt < 3; attempt++) {
        await page.goto(`/dezIVRomance?model_id=${agentId}`)
        await page.getByTestId('romance-answer').waitFor()
        await page.waitForTimeout(2000)
        if (!(await readKept(person, 'coupleAnswer')).some(([name]) => name === agentId)) break
        await page.getByTestId('romance-answer').click()
        // Sending again may lead to a bill, so it raises the count too. Without this, a rightly
        // paid second try would look like a double payment.
        person.count('attentions', 1)
        await page.getByTestId('romance-answer-send').click()
        await page.getByTestId('romance-reply').waitFor()
        await page.waitForTimeout(1000)
      }
    }
  },

  texts: ({ service, userId }) =>
    service.state.phone
      .friendsOf(userId)
      .flatMap(({ messages }) => messages.filter(({ from }) => from === userId).map(({ text }) => text)),

  balance({ service, userId, count }) {
    const paid = service.state.people.get(userId)?.purse.ledger('energy') ?? []
    const times = paid.filter(({ reason }) => reason === BILL).length
    // Fewer bills than attentions are accepted, since an attempt may fail or cost nothing. With 3
    // bills and 2 attentions a fault is reported.
    return times > count('attentions') ? [`${times} attentions were paid for, ${count('attentions')} were given`] : []
  },
} satisfies StormPart
