import { afterEach, expect, test, vi } from 'vitest'
import { runTestService } from '@/core/testKit'
import { prefs } from '@/platform/prefs'
import { secureStore } from '@/platform/secureStore'
import { openChats } from '@/shared/openChats'
import { bannerSlot, snackSlot } from '@/ui/feedback/slots'
import { draftKey } from './chatDrafts'
import { chatModels, chatModelsStatus, selectedModelId } from './chatModels'
import { isReady, moveOnUntil, openReadyChat, readTimeline, runFastClock, type TestChat, until } from './testKit'

const app = runTestService()

runFastClock()

afterEach(() => {
  bannerSlot.clear()
  snackSlot.clear()
})

const send = (chat: TestChat, text: string): Promise<void> => {
  chat.input.set(text)
  return chat.sendMessage()
}

const requestsTo = (path: string) => app.service.seen.filter((request) => request.path === path)
const requestIds = () =>
  requestsTo('/ai/Chat/stream').map(({ body }) => (body as { client_request_id: string }).client_request_id)

const banner = () => bannerSlot.get()?.title ?? snackSlot.get()?.text

test('a message is answered while the reader watches, and never sent twice', async () => {
  const chat = await openReadyChat()
  const before = readTimeline(chat)
  const sending = Promise.all([send(chat, '你今天好吗？'), chat.sendMessage()])
  const half = await until(chat.state, ({ messages }) => messages[0]?.typing === true && messages[0].content !== '')
  expect(half.busy).toBe(true)
  await send(chat, '还有')
  await sending
  const after = readTimeline(chat)
  expect(after.slice(0, -1)).toEqual([...before, 'user: 你今天好吗？'])
  expect(after.at(-1)?.startsWith(`ai: ${half.messages[0]?.content}`)).toBe(true)
  expect([chat.input.get(), requestIds().length]).toEqual(['还有', 1])
})

test.each([
  ['#断线', '发送失败：回复流意外中断，请重试'],
  ['#错误 INSUFFICIENT_ENERGY', '能量不足'],
  ['#错误 40071', '无法继续聊天'],
  ['#错误 42910', undefined],
  ['#错误 42830', undefined],
  ['#错误 500', '发送失败：模型开小差了，请稍后再试'],
  ['#拒绝 40201', '能量不足'],
])('%s gives the text back, in front of what was typed meanwhile', async (text, notice) => {
  const chat = await openReadyChat()
  const before = readTimeline(chat)
  const sending = send(chat, text)
  await until(chat.state, ({ busy }) => busy)
  chat.input.set('另外')
  await sending
  expect([readTimeline(chat), chat.state.get().busy]).toEqual([before, false])
  expect([chat.input.get(), banner()]).toEqual([`${text}\n另外`, notice])
})

test('a repeat after a failure keeps its request id, anything else gets a new one', async () => {
  const chat = await openReadyChat()
  app.service.faults.add({ path: '/ai/Chat/stream', times: 1, loseAnswer: true })
  await send(chat, '在吗')
  await chat.sendMessage()
  await send(chat, '在吗')
  await send(chat, '在吗？')
  const [first, again, next, other] = requestIds()
  expect(again).toBe(first)
  expect(new Set([first, next, other]).size).toBe(3)
})

test('a message asks for the models that did not come when the chat opened', async () => {
  for (const holder of [chatModels, chatModelsStatus, selectedModelId]) holder.reset()
  const repair = app.service.faults.add({ path: '/model/getAiList', refuse: { code: 500 } })
  const chat = await openReadyChat()
  await send(chat, '在吗')
  expect([banner(), chat.input.get(), chat.preparing.get()]).toEqual([
    '聊天模型加载失败，请检查网络后重试',
    '在吗',
    false,
  ])
  repair()
  await chat.sendMessage()
  expect([requestIds().length, chat.input.get()]).toEqual([1, ''])
})

test('a broken reply keeps what came of it, and is sent again with one tap', async () => {
  const chat = await openReadyChat()
  await send(chat, '#未完成')
  const [partial, message] = chat.state.get().messages
  expect([partial?.incomplete, partial?.typing, message?.content]).toEqual([true, false, '#未完成'])
  expect(partial?.content).not.toBe('')

  chat.input.set('别的事')
  const notice = bannerSlot.get()
  expect(notice?.message).toBe('回复生成中断，本次未扣能量；点此重试')
  const length = chat.state.get().messages.length
  notice?.onTap?.()
  await until(chat.state, ({ busy }) => busy)
  await until(chat.state, isReady)
  const [first, repeated] = requestIds()
  expect([repeated, chat.input.get(), chat.state.get().messages.length]).toEqual([first, '别的事', length])

  // The service has kept neither message nor reply: a reload leaves them where they are.
  openChats.announceChatMessage('10001')
  await vi.waitFor(() => expect(requestsTo('/message/getMessageList')).toHaveLength(2))
  await until(chat.state, isReady)
  expect(readTimeline(chat).at(-2)).toBe('user: #未完成')

  chat.input.set('')
  chat.page.end()
  expect(await prefs.readText(await draftKey('10001'))).toBe('#未完成')
  const again = await openReadyChat()
  await send(again, again.input.get())
  await again.openChat()
  expect(again.input.get()).toBe('#未完成')
})

test('without streaming a refusal says what the service says', async () => {
  await secureStore.write('chat_generation_stream_responses', 'false')
  const chat = await openReadyChat()
  await send(chat, '你好')
  expect(readTimeline(chat).at(-1)).toMatch(/^ai: ./)
  const refuse = (code: number, message: string) =>
    app.service.faults.add({ path: '/ai/Chat', times: 1, refuse: { code, message } })
  refuse(40299, '今天的消息太多了')
  await send(chat, '一')
  expect([banner(), chat.input.get()]).toEqual(['发送失败：今天的消息太多了', '一'])
  refuse(40201, '余额不够')
  await send(chat, '二')
  expect(banner()).toBe('能量不足')
  bannerSlot.clear()
  refuse(40030, '当前模型 暂不可用')
  await send(chat, '三')
  expect(banner()).toBe('本次回复未生成')
  await secureStore.remove('chat_generation_stream_responses')
})

test('a reply that is still being written is found again after leaving', async () => {
  const chat = await openReadyChat()
  void send(chat, '#慢')
  await until(chat.state, ({ messages }) => messages[0]?.typing === true && messages[0].content !== '')
  chat.page.end()
  const left = chat.state.get()
  const again = await openReadyChat()
  await until(again.state, ({ busy }) => busy)
  expect(readTimeline(again).slice(-2)).toEqual(['user: #慢', 'ai: …'])
  expect(await moveOnUntil(() => !again.state.get().busy)).toBeGreaterThan(25)
  await until(again.state, () => /^ai: .{10}/.test(readTimeline(again).at(-1) ?? ''))
  expect(readTimeline(again).at(-2)).toBe('user: #慢')
  expect([bannerSlot.get(), again.input.get(), chat.state.get()]).toEqual([undefined, '', left])
})

test('a message that never reached the service comes back at the next opening', async () => {
  const chat = await openReadyChat()
  app.service.faults.add({ path: '/ai/Chat/stream', times: 1, delay: Number.POSITIVE_INFINITY })
  void send(chat, '听得到吗')
  await until(chat.state, ({ busy }) => busy)
  chat.page.end()
  const again = await openReadyChat()
  await until(again.input, (text) => text === '听得到吗')
})

test('a message that the service got although the network failed is not left to be sent and paid again', async () => {
  const chat = await openReadyChat()
  await send(chat, '晚安')
  app.service.faults.add({ path: '/ai/Chat/stream', times: 1, loseAnswer: true })
  // asked for at once, while the network is still gone
  app.service.faults.add({ path: '/ai/Chat/pending', times: 1, refuse: { code: 500 } })
  await send(chat, '晚安')
  expect([banner(), chat.input.get()]).toEqual(['发送失败：网络连接失败', '晚安'])
  chat.page.end()
  const again = await openReadyChat()
  await until(again.state, ({ busy }) => busy)
  await moveOnUntil(() => !again.state.get().busy)
  await vi.waitFor(async () => expect(await prefs.keys('chat_returned')).toEqual([]))
  expect(readTimeline(again).filter((line) => line === 'user: 晚安')).toHaveLength(2)
  expect(again.input.get()).toBe('')

  // This one never got there: the older ones with the same words are no proof.
  vi.mocked(globalThis.fetch).mockRejectedValueOnce(new TypeError('no network'))
  await send(again, '晚安')
  await vi.waitFor(async () => expect(await prefs.keys('chat_returned')).toEqual([]))
  expect(again.input.get()).toBe('晚安')
})

test('a reply that ended while its chat was being opened is no lost message', async () => {
  const chat = await openReadyChat()
  void send(chat, '在听吗')
  await until(chat.state, ({ messages }) => messages[0]?.typing === true && messages[0].content !== '')
  chat.page.end()
  const end = Date.now() + 5000
  await moveOnUntil(() => Date.now() > end)
  // The answer with the timeline is from before that end.
  app.service.faults.add({ path: '/message/getMessageList', times: 1, refuse: { code: 200, data: [] } })
  const again = await openReadyChat()
  await until(again.state, () => readTimeline(again).at(-2) === 'user: 在听吗')
  await vi.waitFor(async () => expect(await prefs.keys('chat_unsent')).toEqual([]))
  expect(again.input.get()).toBe('')
})

test('a reply that failed after the user had left gives the message back once', async () => {
  const chat = await openReadyChat()
  void send(chat, '#未完成 走之前说的')
  await until(chat.state, ({ busy }) => busy)
  chat.page.end()
  const answer = { pending: true, content: '#未完成 走之前说的' }
  app.service.faults.add({ path: '/ai/Chat/pending', times: 1, refuse: { code: 200, data: answer } })
  const again = await openReadyChat()
  await until(again.state, ({ busy }) => busy)
  again.input.set('回来了')
  await moveOnUntil(() => bannerSlot.get() !== undefined)
  await vi.waitFor(async () => expect(await prefs.keys('chat_unsent')).toEqual([]))
  expect([banner(), again.input.get()]).toEqual(['上一条没有回复成功', '#未完成 走之前说的\n回来了'])
})

test('a chat that lay under itself has what was said above, and not the words that left there', async () => {
  const lower = await openReadyChat()
  lower.input.set('去哪儿')
  const draft = await draftKey('10001')
  await vi.waitFor(async () => expect(await prefs.readText(draft)).toBe('去哪儿'))
  const upper = await openReadyChat()
  await upper.sendMessage()
  const said = readTimeline(upper)
  upper.input.set('还有')
  upper.page.end()
  await vi.waitFor(() => expect([readTimeline(lower), lower.input.get()]).toEqual([said, '还有']))

  const again = await openReadyChat()
  lower.input.set('只在下面打的字')
  again.input.set('')
  again.page.end()
  await vi.waitFor(async () => expect(await prefs.readText(draft)).toBe('只在下面打的字'))
})

test('words outlive bad luck that comes in a row', async () => {
  const chat = await openReadyChat()
  await send(chat, '#未完成 一')
  await send(chat, '#未完成 二')
  await send(chat, '#未完成 二')
  expect(readTimeline(chat).filter((line) => line.startsWith('user: #'))).toHaveLength(2)
  const repair = app.service.faults.add({ path: '/ai/Chat/stream', delay: Number.POSITIVE_INFINITY })
  void send(chat, '三')
  await until(chat.state, ({ busy }) => busy)
  chat.input.set('四')
  chat.page.end()
  repair()

  // The service can't be asked about the third, and meanwhile the user says something else.
  app.service.faults.add({ path: '/ai/Chat/pending', times: 1, refuse: { code: 500 } })
  const again = await openReadyChat()
  await until(again.input, (text) => text === '#未完成 一\n#未完成 二\n四')
  await moveOnUntil(() => requestsTo('/ai/Chat/pending').length > 1)
  await send(again, '五')
  await until(again.input, (text) => text === '三')
})

test('after two hundred questions the chat is free again and claims nothing', async () => {
  app.service.faults.add({ path: '/ai/Chat/pending', refuse: { code: 200, data: { pending: true, content: '在吗' } } })
  const chat = await openReadyChat()
  await until(chat.state, ({ busy }) => busy)
  await moveOnUntil(() => !chat.state.get().busy)
  expect([chat.state.get().busy, requestsTo('/ai/Chat/pending').length]).toEqual([false, 200])
  await until(chat.state, ({ messages }) => !messages.some(({ typing }) => typing))
  expect([bannerSlot.get(), chat.input.get()]).toEqual([undefined, ''])
})
