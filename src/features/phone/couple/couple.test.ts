import { expect, test, vi } from 'vitest'
import { createPageLife } from '@/core/router/pageLife'
import { runTestService } from '@/core/testKit'
import { snackSlot } from '@/ui/feedback/slots'
import { countDaysTogether, findNextAnniversary } from './coupleDays'
import { coupleTalks } from './coupleTalk'
import { createRomance } from './romance'

const app = runTestService()
const AGENT = '10001'

function beCouple() {
  const friend = app.service.state.phone.friendOf('20001', AGENT)
  friend.couple = { since: Date.now(), intimacy: 0 }
  return friend
}
/** How often the user has paid. */
const payments = () => app.service.state.people.get('20001')?.purse.ledger('energy').length ?? 0

test('counts the days together and finds the next anniversary', () => {
  expect(countDaysTogether(new Date(2025, 2, 8, 23, 59), new Date(2025, 2, 9, 0, 1))).toBe(2)
  const feasts = [1, 100, 1314, 1460].map((days) => Object.values(findNextAnniversary(days)))
  expect(feasts).toEqual([
    [7, 6],
    [200, 100],
    [1460, 146],
    [1825, 365],
  ])
})

test("a hug is paid once and gets its reply, even if the service's answer is lost", async () => {
  const friend = beCouple()
  const earlier = payments()
  const talk = coupleTalks.of(AGENT)
  app.service.faults.add({ path: '/deziv/chat/romance/interact', times: 1, loseAnswer: true })
  await Promise.all([talk.act('HUG', '抱抱'), talk.act('KISS', '亲亲')])
  expect(talk.state.get()).toMatchObject({ busy: false, reply: expect.stringContaining('抱') })
  expect([payments() - earlier, friend.couple?.intimacy]).toEqual([1, 3])
})

test('a refused answer to a question returns to the input and can be sent again', async () => {
  beCouple()
  const talk = coupleTalks.of(AGENT)
  const question = { text: '第一次见面那天，你在想什么？', isAnswered: false }
  app.service.faults.add({ path: '/deziv/chat/romance/answer', times: 1, refuse: { code: 400, message: '换个说法' } })
  talk.answers.write('在想你')
  expect(await talk.answer(question)).toBe(false)
  expect([snackSlot.get()?.text, talk.answers.draft.get()]).toEqual(['换个说法', '在想你'])
  expect(await talk.answer(question)).toBe(true)
  expect(talk.answers.draft.get()).toBe('')
})

test("the user's answer to a question counts as sent if it is in the chat, even without a confirmation", async () => {
  const friend = beCouple()
  const talk = coupleTalks.of(AGENT)
  app.service.faults.add({ path: '/deziv/chat/romance/answer', times: 2, loseAnswer: true })
  talk.answers.write('在想你')
  expect(await talk.answer({ text: '在想什么？', isAnswered: false })).toBe(true)
  expect([talk.answers.draft.get(), friend.messages.filter(({ text }) => text === '在想你')]).toMatchObject([
    '',
    { length: 1 },
  ])
})

test("the user's answer to a question is paid once, even if it arrived unconfirmed and its repeat is refused", async () => {
  const friend = beCouple()
  const earlier = payments()
  const talk = coupleTalks.of(AGENT)
  const question = { text: '在想什么？', isAnswered: false }
  const { faults } = app.service
  faults.add({ path: '/deziv/chat/romance/answer', times: 2, loseAnswer: true })
  const stopBlindness = faults.add({ path: '/deziv/chat/messages*', refuse: { code: 502, status: 502 } })
  talk.answers.write('在想你')
  expect(await talk.answer(question)).toBe(false)
  faults.add({ path: '/deziv/chat/romance/answer', times: 1, refuse: { code: 500, message: '稍后再来' } })
  expect([await talk.answer(question), talk.answers.draft.get()]).toEqual([false, '在想你'])
  stopBlindness()
  expect(await talk.answer(question)).toBe(true)
  expect([payments() - earlier, friend.messages.filter(({ text }) => text === '在想你').length]).toEqual([1, 1])
})

test('an agent who is close to the user can refuse to end the relationship', async () => {
  const friend = beCouple()
  const talk = coupleTalks.of(AGENT)
  Object.assign(friend.couple ?? {}, { intimacy: 1500 })
  expect(await talk.part()).toMatchObject({ status: 'ACTIVE' })
  Object.assign(friend.couple ?? {}, { intimacy: 10 })
  expect(await talk.part()).toMatchObject({ status: 'NONE' })
  expect(friend.couple).toBeUndefined()
})

test('a user who has said that they are a minor is refused a kiss, and pays nothing', async () => {
  const friend = beCouple()
  const said = app.service.state.phone.say(friend, '20001', '我今年十五岁')
  const earlier = payments()
  const talk = coupleTalks.of(AGENT)
  await talk.act('KISS', '亲亲')
  expect([snackSlot.get()?.text, payments() - earlier]).toEqual(['你们是朋友，不能这样互动', 0])
  friend.messages.splice(friend.messages.indexOf(said), 1)
})

test('a hug shows that the relationship was ended on another device', async () => {
  const friend = beCouple()
  const romance = createRomance(createPageLife('page', '/', { isTop: () => true, close() {}, changed() {} }), AGENT)
  const isCouple = () => romance.relation.state.get().value?.status === 'ACTIVE'
  await vi.waitFor(() => expect(isCouple()).toBe(true))
  friend.couple = undefined
  await romance.act('HUG', '抱抱')
  expect(isCouple()).toBe(false)
})
