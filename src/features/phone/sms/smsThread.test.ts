import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { moveOnUntil, passTime, runFastClock } from '@/core/fastClock'
import { createPageLife, type PageLife } from '@/core/router/pageLife'
import { runTestService } from '@/core/testKit'
import { devicePrefs } from '@/platform/prefs'
import { hideSnack } from '@/ui/feedback'
import { bannerSlot, snackSlot } from '@/ui/feedback/slots'
import { fetchSmsConversations } from './api'
import { findConversations, type SmsConversation } from './records'
import { showsTime } from './SmsBubble'
import { createSmsList } from './smsList'
import { createSmsThread, type SmsThread } from './smsThread'

const app = runTestService()
runFastClock()
const pages = new Set<PageLife>()
beforeEach(() => {
  vi.spyOn(console, 'debug').mockImplementation(() => {})
})
afterEach(async () => {
  for (const page of pages) page.end()
  pages.clear()
  hideSnack()
  for (const key of await devicePrefs.keys()) await devicePrefs.remove(key)
})

const SEND = '/sim-phone/sms/send'
const newPage = () => {
  const page = createPageLife(`page-${pages.size}`, '/', { isTop: () => true, close() {}, changed() {} })
  pages.add(page)
  return page
}

async function open(conversation?: SmsConversation) {
  const page = newPage()
  const { id = '', name = '', phoneNumber = '' } = conversation ?? {}
  const thread = createSmsThread(page, { conversationId: id, displayName: name, phoneNumber })
  if (conversation) await thread.served.refresh()
  // unsent text of the last visit is loaded from the device
  for (let turn = 0; turn < 20; turn++) await Promise.resolve()
  await new Promise((done) => setTimeout(done, 50))
  return { ...thread, page }
}
const firstTalk = async () => (await fetchSmsConversations())[0] ?? expect.unreachable()
const read = ({ messages }: SmsThread) => messages.get().map(({ content }) => content)
const say = (thread: SmsThread, text: string) => {
  thread.input.set(text)
  return thread.send()
}
const rest = (milliseconds: number) => new Promise((done) => setTimeout(done, milliseconds))
/** How often the user has paid. */
const payments = () => app.service.state.people.get('20001')?.purse.ledger('energy').length ?? 0
const requestIds = () =>
  vi
    .mocked(fetch)
    .mock.calls.flatMap(([url, init]) =>
      String(url).includes(SEND) ? [JSON.parse(String(init?.body)).requestId as string] : [],
    )

test('a text message appears at once, and a load that started before does not remove it', async () => {
  const thread = await open(await firstTalk())
  const before = read(thread)
  app.service.faults.add({ path: '/sim-phone/sms/conversations/*', times: 1, delay: 3000 })
  const loading = thread.served.refresh()
  const sending = say(thread, '到了吗？')
  await moveOnUntil(() => read(thread).length > before.length)
  expect(read(thread)).toEqual([...before, '到了吗？'])
  await sending
  const after = read(thread)
  expect(after).toHaveLength(before.length + 2)
  await loading
  expect(read(thread)).toEqual(after)
})

test("a text message is paid once if the service's answer is lost, and returns to the input if refused", async () => {
  const thread = await open(await firstTalk())
  const earlier = payments()
  app.service.faults.add({ path: SEND, times: 1, loseAnswer: true })
  await say(thread, '第一条')
  await moveOnUntil(() => !thread.sending.get() && read(thread).at(-1) !== '第一条')
  expect([read(thread).filter((text) => text === '第一条').length, payments() - earlier]).toEqual([1, 1])

  app.service.faults.add({ path: SEND, times: 2, refuse: { code: 400, message: '稍后再试' } })
  const refused = say(thread, '第二条')
  thread.input.set('还有')
  await refused
  expect([thread.input.get(), snackSlot.get()?.text]).toEqual(['第二条\n还有', '稍后再试'])
  await say(thread, '第二条')
  thread.input.set('')
  await say(thread, '第二条')
  await say(thread, '第三条')
  const [, second, again, third, other] = requestIds()
  expect([second === again, again === third, third === other]).toEqual([true, true, false])
  expect(read(thread).filter((text) => text.endsWith('条'))).toEqual(['第一条', '第二条', '第三条'])
})

test('when a connection hangs, the text message is sent again with the same id and paid once', async () => {
  const thread = await open(await firstTalk())
  const [earlier, before] = [payments(), read(thread)]
  app.service.faults.add({ path: SEND, times: 1, delay: Number.POSITIVE_INFINITY })
  const sent = Date.now()
  const sending = say(thread, '还在吗')
  await moveOnUntil(() => requestIds().length === 2)
  await sending
  expect(Date.now() - sent).toBeLessThan(50_000)
  expect(read(thread).slice(before.length)).toEqual(['还在吗', expect.any(String)])
  expect([new Set(requestIds()).size, thread.sending.get(), payments() - earlier]).toEqual([1, false, 1])
})

test('the user can write more during a slow reply, which then appears once and in the right place', async () => {
  const talk = await firstTalk()
  const thread = await open(talk)
  const [earlier, before] = [payments(), read(thread)]
  const slow = say(thread, '#慢 90')
  await passTime(35_000)
  expect(thread.sending.get()).toBe(true)
  await moveOnUntil(() => !thread.sending.get())
  await say(thread, '不急')
  expect(read(thread).slice(before.length, -1)).toEqual(['#慢 90', '不急'])
  await moveOnUntil(() => read(thread).length === before.length + 4)
  await slow
  const kept = app.service.state.phone.smsOf('20001').find(({ id }) => id === talk.id)?.messages ?? []
  expect(read(thread)).toEqual(kept.map(({ text }) => text))
  expect([read(thread).length - before.length, payments() - earlier]).toEqual([4, 2])
})

test('a reply still appears if the connection breaks while the agent is writing it', async () => {
  const thread = await open(await firstTalk())
  const before = read(thread)
  const send = vi.mocked(fetch).getMockImplementation() ?? fetch
  vi.mocked(fetch).mockImplementation(async (...request) => {
    const answer = send(...request)
    if (!String(request[0]).includes(SEND)) return answer
    await rest(2000)
    throw new TypeError('the network has changed')
  })
  await say(thread, '#慢 20')
  await rest(5000)
  expect([read(thread), thread.sending.get()]).toEqual([[...before, '#慢 20'], true])
  await moveOnUntil(() => read(thread).length === before.length + 2)
  expect(thread.sending.get()).toBe(false)
})

test('a text message that returned to the input is removed from there when it turns out to have arrived', async () => {
  const thread = await open(await firstTalk())
  const [earlier, before] = [payments(), read(thread)]
  app.service.faults.add({ path: SEND, times: 1, loseAnswer: true })
  const end = app.service.faults.add({ path: '/sim-phone/sms/conversations*', refuse: { code: 500, status: 503 } })
  await say(thread, '到家了')
  await moveOnUntil(() => thread.input.get() === '到家了')
  end()
  await moveOnUntil(() => thread.input.get() === '')
  expect([read(thread).length - before.length, payments() - earlier]).toEqual([2, 1])
})

test('a text message that never arrived returns to the input, and is sent again with the same id', async () => {
  const thread = await open(await firstTalk())
  const send = vi.mocked(fetch).getMockImplementation() ?? fetch
  vi.mocked(fetch).mockImplementation((...request) =>
    String(request[0]).includes(SEND) ? Promise.reject(new TypeError('no network')) : send(...request),
  )
  await say(thread, '听得到吗')
  thread.input.set('喂')
  expect(read(thread).at(-1)).toBe('听得到吗')
  await moveOnUntil(() => !thread.sending.get())
  expect(thread.input.get()).toBe('听得到吗\n喂')
  vi.mocked(fetch).mockImplementation(send)
  await say(thread, '听得到吗')
  expect(new Set(requestIds()).size).toBe(1)
  expect(read(thread).filter((text) => text === '听得到吗')).toHaveLength(1)
})

test('a refused text message that is in the conversation anyway does not stay in the input', async () => {
  const talk = await firstTalk()
  const thread = await open(talk)
  // the browser has sent the message twice after its connection broke, and has only received the second answer
  const kept = app.service.state.phone.smsOf('20001').find(({ id }) => id === talk.id)
  kept?.messages.push({ id: 'twice', from: '20001', text: '到了吗', createdAt: Date.now() })
  app.service.faults.add({ path: SEND, times: 1, refuse: { code: 40201, message: '能量不足' } })
  await say(thread, '到了吗')
  await moveOnUntil(() => thread.input.get() === '')
  expect(read(thread).filter((text) => text === '到了吗')).toHaveLength(1)
})

test('after the user leaves, a reply appears in the list, and a refused text message returns to the input', async () => {
  const talk = await firstTalk()
  const list = createSmsList(newPage())
  await list.refresh()
  const thread = await open(talk)
  const sending = say(thread, '我先走了')
  await moveOnUntil(() => read(thread).includes('我先走了'))
  thread.page.end()
  await sending
  const newest = () => list.list.state.get().value?.[0]?.lastMessage
  await moveOnUntil(() => newest() !== talk.lastMessage)

  const second = await open(talk)
  app.service.faults.add({ path: SEND, delay: 500, times: 1, refuse: { code: 400, message: '欠费了' } })
  const refused = say(second, '别忘了伞')
  second.page.end()
  await refused
  expect(bannerSlot.get()).toMatchObject({ title: '短信没有发送成功' })
  const third = await open(talk)
  expect(third.input.get()).toBe('别忘了伞')

  bannerSlot.clear()
  app.service.faults.add({ path: SEND, delay: 3000, times: 1, refuse: { code: 400, message: '欠费了' } })
  const late = third.send()
  await rest(1000)
  third.page.end()
  await app.signIn('20003')
  await late
  // the next user isn't told, because the message wasn't theirs
  expect(bannerSlot.get()).toBeUndefined()
})

test('a failed text message is stored on the device at once, and deleted there while it is sent again', async () => {
  const [, friend] = app.service.state.phone.friendsOf('20001').map(({ agent }) => agent)
  const kept = async () => {
    const keys = await devicePrefs.keys('kept_work')
    return Promise.all(
      keys.map(async (key) => [key.split(':').at(-1), (await devicePrefs.readText(key))?.slice(0, 12)]),
    )
  }
  const thread = await open()
  const number = `129${friend?.id.padStart(8, '0')}`
  thread.address(number)
  await say(thread, '在吗')
  app.service.faults.add({ path: SEND, times: 1, refuse: { code: 500 } })
  await say(thread, '有事')
  expect(await kept()).toEqual([[number, '{"text":"有事"']])
  const sending = thread.send()
  await moveOnUntil(() => requestIds().length === 3)
  expect(await kept()).toEqual([])
  await sending
})

test('the first text message to a number starts a conversation; the same text to another number gets a new id', async () => {
  const [, one, other] = app.service.state.phone.friendsOf('20001').map(({ agent }) => agent)
  const thread = await open()
  await say(thread, '在吗')
  expect(snackSlot.get()?.text).toBe('请输入1开头的11位手机号')
  expect(thread.input.get()).toBe('在吗')
  const numberOf = (id = '') => `129${id.padStart(8, '0')}`
  app.service.faults.add({ path: SEND, times: 1, refuse: { code: 400, message: '' } })
  thread.address(numberOf(one?.id))
  await thread.send()
  thread.address(numberOf(other?.id))
  await thread.send()
  expect(new Set(requestIds()).size).toBe(2)
  expect(thread.party.get()).toMatchObject({ displayName: other?.name, phoneNumber: numberOf(other?.id) })
  expect(thread.party.get().conversationId).not.toBe('')
})

test('finds conversations by name, number and last message, and shows a new time after 15 minutes', () => {
  const talk = { id: '1', name: 'Yan', phoneNumber: '12900010001', lastMessage: 'See You' }
  const found = (query: string) => findConversations([talk], query).length
  expect([' yAN', '0010', 'see y', ' ', 'nobody'].map(found)).toEqual([1, 1, 1, 1, 0])
  const at = (minutes: number) => ({ id: '', isMine: true, content: '', time: new Date(minutes * 60_000) })
  expect([showsTime(at(0), undefined), showsTime(at(14.98), at(0)), showsTime(at(15), at(0))]).toEqual([
    true,
    false,
    true,
  ])
})
