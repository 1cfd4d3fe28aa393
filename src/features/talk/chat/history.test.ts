import { expect, test, vi } from 'vitest'
import { tellAppState } from '@/core/appLife'
import { runTestService } from '@/core/testKit'
import { devicePrefs } from '@/platform/prefs'
import { openChats } from '@/shared/openChats'
import { draftKey } from './chatDrafts'
import { moveOnUntil, openReadyChat, openTestChat, passTime, readTimeline, runFastClock, waitUntil } from './testKit'

const app = runTestService()
runFastClock()

const seen = (path: string) => app.service.seen.filter((request) => request.path === path)

/** The agent sends a message on its own, and the socket announces it. */
function writeProactively(text: string, agentId = '10001') {
  app.service.state
    .chatOf('20001', agentId)
    .messages.push({ id: app.service.state.nextId(), from: 'agent', text, createdAt: Date.now() })
  openChats.announceChatMessage(agentId)
}

test('older messages and gifts are loaded in order, page by page, back to the first message', async () => {
  const { messages: past } = app.service.state.chatOf('20001', '10001')
  const start = past[0]?.createdAt ?? 0
  const lines = Array.from({ length: 293 }, (_, index) => ({
    id: `m${index}`,
    from: 'agent' as const,
    text: `第 ${index} 句`,
    createdAt: start - (300 - index) * 60_000,
  }))
  past.unshift(...lines)

  const chat = await openReadyChat()
  const countTexts = () => chat.state.get().messages.filter(({ kind }) => kind === 'text').length
  expect(countTexts()).toBe(80)
  await Promise.all([chat.loadOlder(), chat.loadOlder()])
  expect(countTexts()).toBe(160)
  expect(seen('/message/getMessageList')[1]?.query).toMatchObject({ before_order: '221', before_id: 'm220' })
  for (let page = 0; page < 3; page++) await chat.loadOlder()
  expect(chat.older.get()).toEqual({ hasMoreHistory: false, hasMoreGifts: false, loadingMore: false })
  const { messages } = chat.state.get()
  expect(messages.flatMap(({ kind, sequence }) => (kind === 'text' ? sequence : []))).toEqual(
    Array.from({ length: 300 }, (_, index) => 300 - index),
  )
  expect(messages.length).toBe(303)

  // A message arrives while the user has scrolled far back. The older messages stay.
  writeProactively('睡了吗？')
  await waitUntil(chat.state, (state) => state.messages[0]?.content === '睡了吗？')
  expect(chat.state.get().messages).toHaveLength(304)
})

test('the history ends when a page of older messages contains nothing new', async () => {
  const message = (index: number) => ({ id: `m${index}`, content: `第 ${index} 句`, order: index + 1 })
  const data = Array.from({ length: 80 }, (_, index) => message(index))
  app.service.faults.add({ path: '/message/getMessageList', refuse: { code: 200, data } })
  const chat = await openReadyChat()
  expect(chat.older.get().hasMoreHistory).toBe(true)
  for (let scrolls = 0; scrolls < 20; scrolls++) await chat.loadOlder()
  expect(seen('/message/getMessageList')).toHaveLength(2)
})

test('older gifts are requested by the id and order number of the oldest loaded gift', async () => {
  const gift = (index: number) => ({ id: String(index), eventOrder: index, createdAt: '2020-01-01' })
  const data = Array.from({ length: 40 }, (_, index) => gift(index + 1))
  app.service.faults.add({ path: '/ai/gifts/history', times: 1, refuse: { code: 200, data } })
  const chat = await openReadyChat()
  expect(chat.older.get()).toMatchObject({ hasMoreHistory: false, hasMoreGifts: true })
  await chat.loadOlder()
  expect(seen('/ai/gifts/history')[1]?.query).toMatchObject({ before_id: '1', before_order: '1', limit: '40' })
})

test('a chat that fails to load shows the reason, and can be loaded again', async () => {
  app.service.faults.add({ path: '/message/getMessageList', times: 1, refuse: { code: 500, message: '服务繁忙' } })
  app.service.faults.add({ path: '/ai/gifts/history', refuse: { code: 500 } })
  const chat = await openReadyChat()
  expect(chat.state.get()).toMatchObject({ status: 'error', errorText: '服务繁忙' })
  await chat.loadChat()
  expect([chat.state.get().status, chat.state.get().messages.length]).toEqual(['success', 7])
})

test('a slow answer is ignored if the chat has been loaded again since', async () => {
  const chat = await openReadyChat()
  app.service.faults.add({ path: '/message/getMessageList', times: 1, delay: 3000 })
  const slow = chat.loadChat()
  await vi.waitFor(() => expect(seen('/message/getMessageList')).toHaveLength(2))
  await chat.loadChat()
  // The slow request will find a different conversation.
  app.service.state.chatOf('20001', '10001').messages.length = 1
  await slow
  await vi.waitFor(() => expect(seen('/message/getMessageList')[1]?.status).toBe(200))
  await moveOnUntil(() => true)
  expect(chat.state.get().messages).toHaveLength(8)
})

test('messages that the agent sends while it is writing a reply are all shown, each of them once', async () => {
  const chat = await openReadyChat()
  // A reload starts before the message is sent, and is answered while the reply is being written.
  app.service.faults.add({ path: '/message/getMessageList', times: 1, delay: 100 })
  writeProactively('对了，还有一件事。')
  chat.input.set('#慢')
  const sending = chat.sendMessage()
  await waitUntil(chat.state, ({ messages }) => messages[0]?.typing === true && messages[0].content !== '')
  writeProactively('我想了很久。')
  await vi.waitFor(() => expect(seen('/message/getMessageList')[1]?.status).toBe(200))
  expect(readTimeline(chat).at(-2)).toBe('user: #慢')
  await moveOnUntil(() => !chat.state.get().busy)
  await sending
  await waitUntil(chat.state, ({ messages }) => messages.some(({ content }) => content === '我想了很久。'))
  const lines = readTimeline(chat)
  expect(new Set(lines).size).toBe(lines.length)
  expect(lines).toEqual(expect.arrayContaining(['ai: 对了，还有一件事。', 'user: #慢', 'ai: 我想了很久。']))
  await moveOnUntil(() => seen('/message/markChatRead').length > 1)
})

test('a message that the agent sends while it is writing a reply appears without another reload', async () => {
  const chat = await openReadyChat()
  chat.input.set('#慢')
  const sending = chat.sendMessage()
  await waitUntil(chat.state, ({ messages }) => messages[0]?.typing === true && messages[0].content !== '')
  writeProactively('我想了很久。')
  await moveOnUntil(() => !chat.state.get().busy)
  await sending
  await moveOnUntil(() => readTimeline(chat).includes('ai: 我想了很久。'))
})

test('messages that were written on another device appear when the user returns to the app', async () => {
  const chat = await openReadyChat()
  tellAppState('hidden')
  const { messages } = app.service.state.chatOf('20001', '10001')
  messages.push({ id: 'm1', from: 'user', text: '手机上写的', createdAt: Date.now() })
  tellAppState('resumed')
  await waitUntil(chat.state, (state) => state.messages[0]?.content === '手机上写的')
})

test('gifts stay in the chat when they cannot be loaded again', async () => {
  const chat = await openReadyChat()
  const countGifts = () => chat.state.get().messages.filter(({ kind }) => kind === 'gift').length
  const before = countGifts()
  expect(before).toBeGreaterThan(0)
  app.service.faults.add({ path: '/ai/gifts/history', refuse: { code: 500 } })
  writeProactively('睡了吗？')
  await waitUntil(chat.state, (state) => state.messages[0]?.content === '睡了吗？')
  expect(countGifts()).toBe(before)
})

test('a chat is marked as read once for each opening and each new message, even if it is open twice', async () => {
  const marks = () => seen('/message/markChatRead').length
  const expectMarks = async (count: number) => {
    await moveOnUntil(() => marks() >= count)
    await vi.waitFor(() =>
      expect(seen('/message/getMessageList').map(({ status }) => status)).toEqual(Array(count).fill(200)),
    )
    await passTime(3000)
    expect(marks()).toBe(count)
  }
  const chat = await openReadyChat()
  await expectMarks(1)
  // the messages arrive after the chat was marked as read
  app.service.faults.add({ path: '/message/getMessageList', times: 1, delay: 100 })
  openTestChat()
  await expectMarks(2)
  writeProactively('灯还亮着。')
  await waitUntil(chat.state, ({ messages }) => messages[0]?.content === '灯还亮着。')
  await expectMarks(3)
})

test('a draft is saved when the chat closes, restored for the same user and agent only, and deleted when empty', async () => {
  const key = await draftKey('10001')
  const chat = await openReadyChat()
  chat.input.set('写到一半')
  chat.page.end()
  expect(await devicePrefs.readText(key)).toBe('写到一半')

  const typing = await openReadyChat()
  expect(typing.input.get()).toBe('写到一半')
  expect((await openReadyChat('10002')).input.get()).toBe('')
  typing.input.set('长'.repeat(6000))
  await moveOnUntil(() => true)
  typing.page.end()
  expect(await devicePrefs.readText(key)).toBe('长'.repeat(6000))

  const quick = openTestChat()
  // typed before the draft is restored
  quick.input.set('抢先打的字')
  await moveOnUntil(() => quick.input.get() !== '抢先打的字')
  expect(quick.input.get()).toBe(`${'长'.repeat(6000)}\n抢先打的字`)
  quick.input.set('')
  quick.page.end()
  expect(await devicePrefs.keys('chat_input_draft')).toEqual([])
  await app.signIn('13800000002')
  expect(await draftKey('10001')).not.toBe(key)
})
