import { afterEach, expect, test, vi } from 'vitest'
import { apiPost } from '@/core/api'
import { runTestService } from '@/core/testKit'
import { devicePrefs } from '@/platform/prefs'
import { secureStore } from '@/platform/secureStore'
import { announceSavedAgent } from '@/shared/agents'
import { fetchArchives } from '@/shared/archives'
import { announceDeletedConversation } from '@/shared/conversationChanges'
import { bannerSlot, snackSlot } from '@/ui/feedback/slots'
import { draftKey } from './chatDrafts'
import { chatModels, chatModelsStatus, selectedModelId } from './chatModels'
import { replyOutbox } from './replyOutbox'
import {
  breakConnection,
  isReady,
  moveOnUntil,
  openReadyChat,
  openTestChat,
  readTimeline,
  runFastClock,
  type TestChat,
  waitForAnswers,
  waitUntil,
} from './testKit'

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

test('the reply is visible while it is being written, and two taps send the message once', async () => {
  const chat = await openReadyChat()
  const before = readTimeline(chat)
  const sending = Promise.all([send(chat, '你今天好吗？'), chat.sendMessage()])
  const half = await waitUntil(chat.state, ({ messages }) => messages[0]?.typing === true && messages[0].content !== '')
  expect(half.busy).toBe(true)
  await send(chat, '还有')
  await sending
  const after = readTimeline(chat)
  expect(after.slice(0, -1)).toEqual([...before, 'user: 你今天好吗？'])
  expect(after.at(-1)?.startsWith(`ai: ${half.messages[0]?.content}`)).toBe(true)
  expect([chat.input.get(), requestIds().length]).toEqual(['还有', 1])
})

test("the agent's picture is shown even if the messages fail to load, and updated when the author changes it", async () => {
  app.service.faults.add({ path: '/message/getMessageList', times: 1, refuse: { code: 500, message: '服务开小差了' } })
  const chat = openTestChat()
  await waitUntil(chat.state, ({ status }) => status === 'error')
  expect(chat.agent.get().avatarUrl).not.toBe('')
  chat.loadChat()
  await waitUntil(chat.state, isReady)
  app.service.state.agentFor('20001', '10001').pictureUrl = '/media/new.jpg'
  announceSavedAgent('10001')
  await waitUntil(chat.agent, ({ avatarUrl }) => avatarUrl.endsWith('new.jpg'))
})

test.each([
  ['#错误 INSUFFICIENT_ENERGY', '能量不足'],
  ['#错误 40071', '无法继续聊天'],
  ['#错误 42910', undefined],
  ['#错误 42830', undefined],
  ['#错误 500', '发送失败：模型开小差了，请稍后再试'],
  ['#拒绝 40201', '能量不足'],
])('a message that is refused with "%s" returns to the input, in front of newly typed text', async (text, notice) => {
  const chat = await openReadyChat()
  const before = readTimeline(chat)
  const sending = send(chat, text)
  await waitUntil(chat.state, ({ busy }) => busy)
  chat.input.set('另外')
  await sending
  expect([readTimeline(chat), chat.state.get().busy]).toEqual([before, false])
  expect([chat.input.get(), banner()]).toEqual([`${text}\n另外`, notice])
})

const waitForAnswer = async (chat: TestChat) => {
  await moveOnUntil(() => !chat.state.get().busy)
  await waitUntil(chat.state, isReady)
}
const energy = () => app.service.state.people.get('20001')?.purse.energy ?? 0
const failures = (chat: TestChat) => chat.state.get().messages.flatMap(({ failure }) => failure ?? [])

const LOST = [{ loseAnswer: true }, { gatewayStatus: 504 }, { cutAfter: 0 }, { cutAfter: 5 }] satisfies Partial<
  Parameters<typeof app.service.faults.add>[0]
>[]

test.each(LOST)('a reply that is lost with %o is found again, and the message is sent and paid once', async (fault) => {
  const chat = await openReadyChat()
  await send(chat, '晚安')
  const [before, energyBefore] = [readTimeline(chat), energy()]
  app.service.faults.add({ path: '/ai/Chat/stream', times: 1, ...fault })
  // The first look-up fails as well.
  app.service.faults.add({ path: '/ai/Chat/pending', times: 1, refuse: { code: 500 } })
  const sending = send(chat, '晚安')
  await waitUntil(chat.state, ({ busy }) => busy)
  chat.input.set('再说一句')
  await sending
  expect([chat.state.get().busy, chat.input.get(), banner()]).toEqual([true, '再说一句', undefined])
  await waitForAnswer(chat)
  await waitUntil(chat.state, ({ messages }) => messages[0]?.typing === false)
  const now = readTimeline(chat)
  expect(now.slice(0, -1)).toEqual([...before, 'user: 晚安'])
  expect(now.at(-1)).toMatch(/^ai: .{8}/)
  expect([requestIds().length, energyBefore - energy(), chat.input.get()]).toEqual([2, 2, '再说一句'])
})

test('an undelivered message stays in the chat, and can be sent again or moved back into the input', async () => {
  const chat = await openReadyChat()
  await send(chat, '嗯')
  const length = readTimeline(chat).length
  breakConnection('/ai/Chat/stream')
  // An equal message was answered just now, which doesn't prove that this one was.
  await send(chat, '嗯')
  await waitForAnswer(chat)
  expect([readTimeline(chat).slice(length), failures(chat)]).toEqual([['user: 嗯'], ['没有收到回复']])
  await send(chat, '别的')
  const [lost] = chat.state.get().messages.filter(({ failure }) => failure)
  if (!lost) throw new Error('the message is gone')
  selectedModelId.set('2')
  await chat.sendAgain(lost)
  expect(readTimeline(chat).slice(length)).toEqual([
    'user: 别的',
    expect.stringMatching(/^ai: ./),
    'user: 嗯',
    expect.stringMatching(/^ai: ./),
  ])
  const bodies = requestsTo('/ai/Chat/stream').map(({ body }) => body as { type: number; client_request_id: string })
  expect([bodies.length, bodies.at(-1)?.type, new Set(requestIds()).size]).toEqual([3, 2, 3])

  breakConnection('/ai/Chat/stream')
  await send(chat, '算了')
  await waitForAnswer(chat)
  const [given] = chat.state.get().messages
  if (given) chat.takeBack(given)
  expect([chat.input.get(), failures(chat)]).toEqual(['算了', []])
})

test('the chat is unlocked if looking for a lost reply keeps failing, and shows the reply once it is found', async () => {
  const chat = await openReadyChat()
  app.service.faults.add({ path: '/ai/Chat/stream', times: 1, loseAnswer: true })
  const repair = app.service.faults.add({ path: '/ai/Chat/pending', refuse: { code: 500 } })
  await send(chat, '在吗')
  expect(await moveOnUntil(() => !chat.state.get().busy)).toBeLessThan(150)
  expect(failures(chat)).toEqual(['没有收到回复'])
  repair()
  await moveOnUntil(() => failures(chat).length === 0)
  await waitUntil(chat.state, () => readTimeline(chat).at(-2) === 'user: 在吗')
  expect(requestIds()).toHaveLength(1)
})

test('the chat is locked for a few seconds after a broken connection, and not at all without a network', async () => {
  const chat = await openReadyChat()
  await send(chat, '#断线 在吗')
  expect(await moveOnUntil(() => !chat.state.get().busy)).toBeLessThan(4)
  expect(failures(chat)).toEqual(['没有收到回复'])

  vi.stubGlobal('navigator', { onLine: false })
  breakConnection('/ai/Chat/stream')
  await send(chat, '晚安')
  vi.unstubAllGlobals()
  expect([chat.state.get().busy, failures(chat)[0]]).toEqual([false, '网络连接失败'])
})

test('an undelivered message is shown only while the archive in which it was written is open', async () => {
  const open = (id: number) => {
    const data = [1, 2].map((other) => ({ id: other, is_active: other === id }))
    return app.service.faults.add({ path: '/chat/archive/list', refuse: { code: 200, data } })
  }
  const close = open(1)
  const chat = await openReadyChat()
  await vi.waitFor(() => expect(requestsTo('/chat/archive/list')[0]?.status).toBe(200), 20_000)
  await waitForAnswers()
  breakConnection('/ai/Chat/stream')
  await send(chat, '只在这里说')
  await waitForAnswer(chat)
  close()
  const closeOther = open(2)
  await chat.loadChat()
  await moveOnUntil(() => !chat.state.get().busy)
  expect(readTimeline(chat)).not.toContain('user: 只在这里说')
  closeOther()
  open(1)
  await chat.loadChat()
  await waitUntil(chat.state, () => readTimeline(chat).at(-1) === 'user: 只在这里说')
})

test('an undelivered message from before there were archives is shown only in the first archive', async () => {
  const chat = await openReadyChat()
  await vi.waitFor(() => expect(requestsTo('/chat/archive/list')[0]?.status).toBe(200), 20_000)
  app.service.faults.add({ path: '/ai/Chat/stream', refuse: { code: 500, status: 502 } })
  await send(chat, '还没到')
  await moveOnUntil(() => failures(chat).length === 1)
  await apiPost('/chat/archive/create', { body: { model_id: '10001' } })
  await chat.loadChat()
  await moveOnUntil(() => !chat.state.get().busy)
  expect(readTimeline(chat)).not.toContain('user: 还没到')
  const first = (await fetchArchives('10001')).find(({ name }) => name === '最初的对话')
  await apiPost('/chat/archive/switch', { body: { archive_id: first?.id } })
  await chat.loadChat()
  await waitUntil(chat.state, () => readTimeline(chat).at(-1) === 'user: 还没到')
})

test('sending a message loads the chat models again if that has failed before', async () => {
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

test('an incomplete reply and its message stay in the chat until the message is sent again', async () => {
  const chat = await openReadyChat()
  await send(chat, '#未完成')
  const [partial, message] = chat.state.get().messages
  expect([partial?.incomplete, partial?.typing, message?.content]).toEqual([true, false, '#未完成'])
  expect([partial?.content === '', partial?.failure]).toEqual([false, '回复生成中断，本次未扣能量'])
  await send(chat, '别的事')
  await chat.loadChat()
  await waitUntil(chat.state, () => readTimeline(chat).filter((line) => line.startsWith('user: #')).length === 1)
  chat.page.end()
  const again = await openReadyChat()
  await waitUntil(again.state, () => failures(again).length === 1)
  const kept = again.state.get().messages.find(({ incomplete }) => incomplete)
  if (kept) await again.sendAgain(kept)
  expect(readTimeline(again).at(-2)).toBe('user: #未完成')
  const [first, , repeated] = requestIds()
  expect([repeated, again.input.get()]).toEqual([first, ''])
})

test('without streaming, replies arrive, and refusals are shown with the reason', async () => {
  await secureStore.write('chat_generation_stream_responses', 'false')
  const chat = await openReadyChat()
  await send(chat, '你好')
  expect(readTimeline(chat).at(-1)).toMatch(/^ai: ./)
  const refuse = (code: number, message: string, status = 200) =>
    app.service.faults.add({ path: '/ai/Chat', times: 1, refuse: { code, message, status } })
  refuse(40299, '今天的消息太多了')
  await send(chat, '一')
  expect([banner(), chat.input.get()]).toEqual(['发送失败：今天的消息太多了', '一'])
  for (const status of [200, 402]) {
    refuse(40201, '余额不够', status)
    await send(chat, '二')
    expect(banner()).toBe('能量不足')
    bannerSlot.clear()
  }
  refuse(40030, '当前模型 暂不可用')
  await send(chat, '三')
  expect(banner()).toBe('本次回复未生成')
  await secureStore.remove('chat_generation_stream_responses')
})

test('a reply that is still being written is shown when the user reopens the chat', async () => {
  const chat = await openReadyChat()
  const before = await waitUntil(chat.affinity, (affinity) => Boolean(affinity))
  void send(chat, '#慢')
  await waitUntil(chat.state, ({ messages }) => messages[0]?.typing === true && messages[0].content !== '')
  chat.page.end()
  const left = chat.state.get()
  const again = await openReadyChat()
  await waitUntil(again.state, ({ busy }) => busy)
  expect(readTimeline(again).slice(-2)).toEqual(['user: #慢', 'ai: …'])
  expect(await moveOnUntil(() => !again.state.get().busy)).toBeGreaterThan(25)
  await waitUntil(again.state, () => /^ai: .{10}/.test(readTimeline(again).at(-1) ?? ''))
  expect(readTimeline(again).at(-2)).toBe('user: #慢')
  expect([bannerSlot.get(), again.input.get(), chat.state.get()]).toEqual([undefined, '', left])
  await waitUntil(again.affinity, (now) => Number(now?.affinity) > Number(before?.affinity))
})

test('deleting a conversation also deletes its unanswered messages, but no others', async () => {
  const chat = await openReadyChat()
  await send(chat, '#断线 喂')
  await waitUntil(chat.state, ({ busy, messages }) => !busy && messages[0]?.isUnsent === true)
  chat.page.end()
  announceDeletedConversation('10002')
  const kept = await openReadyChat()
  expect(readTimeline(kept)).toContain('user: #断线 喂')
  void send(kept, '#慢 在吗')
  await waitUntil(kept.state, ({ messages }) => messages[0]?.typing === true && messages[0].content !== '')
  kept.page.end()
  await apiPost('/model/deleteConversation', { query: { model_id: '10001', type: 0 } })
  announceDeletedConversation('10001')
  expect(readTimeline(await openReadyChat()).filter((line) => line.startsWith('user'))).toEqual([])
})

test('a reply that is completed after the user has left counts as an unread message', async () => {
  const chat = await openReadyChat()
  void send(chat, '#慢')
  await waitUntil(chat.state, ({ messages }) => messages[0]?.typing === true && messages[0].content !== '')
  chat.page.end()
  const talk = app.service.state.chatOf('20001', '10001')
  expect(talk.unread).toBe(0)
  await moveOnUntil(() => talk.unread === 1)
  expect(talk.messages.at(-2)?.text).toBe('#慢')
})

test('a message that is still being sent when its chat is reopened is neither lost nor sent twice', async () => {
  const chat = await openReadyChat()
  app.service.faults.add({ path: '/ai/Chat/stream', times: 1, delay: 2000 })
  void send(chat, '听得到吗')
  await waitUntil(chat.state, ({ busy }) => busy)
  chat.page.end()
  const again = await openReadyChat()
  await waitUntil(again.state, ({ busy }) => busy)
  expect([readTimeline(again).slice(-2), again.input.get()]).toEqual([['user: 听得到吗', 'ai: …'], ''])
  await waitForAnswer(again)
  await waitUntil(again.state, () => /^ai: .{8}/.test(readTimeline(again).at(-1) ?? ''))
  expect([readTimeline(again).at(-2), requestIds().length]).toEqual(['user: 听得到吗', 1])
})

test('a reply that is completed while its chat is being opened is shown', async () => {
  const chat = await openReadyChat()
  // the reply is long, so that it is still being written when the chat is opened again
  void send(chat, '今天有点累')
  await waitUntil(chat.state, ({ messages }) => messages[0]?.typing === true && messages[0].content !== '')
  chat.page.end()
  // The timeline is answered as it was before the reply.
  app.service.faults.add({ path: '/message/getMessageList', times: 1, refuse: { code: 200, data: [] } })
  const again = await openReadyChat()
  await waitUntil(again.state, () => readTimeline(again).at(-2) === 'user: 今天有点累')
  expect(again.input.get()).toBe('')
})

test('if a message is refused after the user has left, one banner says so, and the text returns to the input', async () => {
  const chat = await openReadyChat()
  void send(chat, '#拒绝 40201 走之前说的')
  await waitUntil(chat.state, ({ busy }) => busy)
  chat.page.end()
  await waitUntil(replyOutbox.state, ([entry]) => entry?.state === 'refused')
  await vi.waitFor(() => expect(banner()).toBe('有一条消息没有发出去'))
  bannerSlot.clear()
  const again = await openReadyChat()
  await waitUntil(again.input, (text) => text !== '')
  expect([again.input.get(), banner()]).toEqual(['#拒绝 40201 走之前说的', undefined])
})

test('when one of two pages with the same chat closes, the other one shows its messages and its draft', async () => {
  const lower = await openReadyChat()
  lower.input.set('去哪儿')
  const draft = await draftKey('10001')
  await vi.waitFor(async () => expect(await devicePrefs.readText(draft)).toBe('去哪儿'))
  const upper = await openReadyChat()
  await upper.sendMessage()
  const said = readTimeline(upper)
  upper.input.set('还有')
  upper.page.end()
  await vi.waitFor(() => expect([readTimeline(lower), lower.input.get()]).toEqual([said, '还有']))
})

test("a refused message returns to the input of all pages with the chat, but doesn't come back later", async () => {
  const lower = await openReadyChat()
  const before = readTimeline(lower)
  const upper = await openReadyChat()
  await send(upper, '#错误 500')
  expect([upper.input.get(), lower.input.get(), readTimeline(upper)]).toEqual(['#错误 500', '#错误 500', before])
  expect([banner(), bannerSlot.get()]).toEqual(['发送失败：模型开小差了，请稍后再试', undefined])
  upper.input.set('别的话')
  upper.page.end()
  lower.page.end()
  await waitForAnswers()
  expect((await openReadyChat()).input.get()).toBe('别的话')
})

test('a message from another device returns to the input if it gets no reply', async () => {
  const answering = (pending: boolean) =>
    app.service.faults.add({ path: '/ai/Chat/pending', refuse: { code: 200, data: { pending, content: '在吗' } } })
  const stillWriting = answering(true)
  const chat = await openReadyChat()
  await waitUntil(chat.state, ({ busy }) => busy)
  expect(readTimeline(chat).slice(-2)).toEqual(['user: 在吗', 'ai: …'])
  chat.input.set('还有')
  app.service.faults.add({ path: '/message/getMessageList', times: 1, refuse: { code: 500 } })
  stillWriting()
  answering(false)
  await moveOnUntil(() => !chat.state.get().busy)
  expect([readTimeline(chat).includes('user: 在吗'), chat.input.get(), bannerSlot.get()?.title]).toEqual([
    false,
    '在吗\n还有',
    '上一条没有回复成功',
  ])
})

test('after 200 checks for a reply, the chat is unlocked without a notice', async () => {
  app.service.faults.add({ path: '/ai/Chat/pending', refuse: { code: 200, data: { pending: true, content: '在吗' } } })
  const chat = await openReadyChat()
  await waitUntil(chat.state, ({ busy }) => busy)
  await moveOnUntil(() => !chat.state.get().busy)
  expect(chat.state.get().busy).toBe(false)
  // on a slow machine the number can be slightly different
  expect(Math.abs(requestsTo('/ai/Chat/pending').length - 200)).toBeLessThan(3)
  await waitUntil(chat.state, ({ messages }) => !messages.some(({ typing }) => typing))
  expect([bannerSlot.get(), chat.input.get()]).toEqual([undefined, ''])
})
