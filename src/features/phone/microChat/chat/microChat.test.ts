import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { apiPost } from '@/core/api'
import { tellAppState } from '@/core/appLife'
import { moveOnUntil, runFastClock } from '@/core/fastClock'
import { router } from '@/core/router'
import { runTestService } from '@/core/testKit'
import { introduce } from '@/shared/microChat/header/headers'
import * as feedback from '@/ui/feedback'
import { poke } from './deeds'
import { BLOCKED_NOTICE, createMicroChat } from './microChat'
import { runChats } from './testKit'

vi.mock('@/ui/feedback', async (load) => ({ ...(await load<typeof feedback>()), showToast: vi.fn() }))

const app = runTestService()
runFastClock()
const chats = runChats(app)
const { friendOf, bodiesOf } = chats
beforeEach(() => {
  vi.spyOn(console, 'debug').mockImplementation(() => {})
})
afterEach(() => {
  vi.clearAllMocks()
})

const open = (agentId: string, sharedText?: string) =>
  chats.open(agentId, { sharedText, lockPackage: 'a.clips', lockAppName: '短视频' })
type Chat = Awaited<ReturnType<typeof open>>

async function say(chat: Chat, text: string) {
  chat.conversation.input.set(text)
  void chat.sendText()
  await moveOnUntil(() => !chat.conversation.state.get().isBusy)
}
test("the chat shows the user's own name for the agent, even if it can't be loaded the next time", async () => {
  const { agent } = friendOf('季明川')
  const chat = await open(agent.id, '看看这个')
  await moveOnUntil(() => chat.header.get().agentName === '季老师')
  expect(chat.conversation.input.get()).toBe('看看这个')
  app.service.faults.add({ path: '/deziv/chat/detail', refuse: { code: 500 } })
  app.service.faults.add({ path: '/phone/getQQDetail', refuse: { code: 500 } })
  const again = await open(agent.id)
  expect(again.header.get()).toEqual(chat.header.get())
})

test("a chat that is opened from a list shows the agent's name even without a network", async () => {
  const { agent } = friendOf('季明川')
  introduce({ agentId: agent.id, name: '季老师', avatarUrl: undefined })
  for (const path of ['/deziv/chat/detail', '/phone/getQQDetail'])
    app.service.faults.add({ path, refuse: { code: 502, status: 502 } })
  expect((await open(agent.id)).header.get().agentName).toBe('季老师')
})

test('only the first message mentions the locked app, and the user is told once that the agent blocked them', async () => {
  const chat = await open(friendOf('沈砚').agent.id)
  await say(chat, '#拉黑 一')
  await say(chat, '#拉黑 二')
  expect(bodiesOf('/deziv/chat/send').map(({ lockPackage }) => lockPackage)).toEqual(['a.clips', undefined])
  const told = () => vi.mocked(feedback.showToast).mock.calls.filter(([text]) => text === BLOCKED_NOTICE).length
  expect(told()).toBe(1)
  await say(chat, '在吗')
  await say(chat, '#拉黑 三')
  expect(told()).toBe(2)
})

test("after a gift, the chat looks for the agent's reply and stops when it has arrived", async () => {
  const friend = friendOf('小满')
  const { phone } = app.service.state
  phone.say(friend, '20001', '', { type: 'STORE_GIFT', productName: '热可可' })
  const chat = await open(friend.agent.id)
  const loads = () => app.service.seen.filter(({ path }) => path === '/deziv/chat/messages').length
  // recalled: only this device hides the message
  chat.conversation.revise(friend.messages[0]?.id ?? '', () => undefined)
  const before = chat.conversation.state.get().messages
  await moveOnUntil(() => loads() > 3)
  expect(loads()).toBeGreaterThan(3)
  expect(before).toHaveLength(friend.messages.length - 1)
  expect(chat.conversation.state.get().messages).toBe(before)
  phone.say(friend, friend.agent.id, '谢谢！')
  await moveOnUntil(() => chat.conversation.state.get().messages.at(-1)?.content === '谢谢！')
  const rested = loads()
  await new Promise((done) => setTimeout(done, 10_000))
  expect(loads()).toBe(rested)
})

test('messages that were written on another device appear when the user returns to the app', async () => {
  const friend = friendOf('小满')
  const chat = await open(friend.agent.id)
  tellAppState('hidden')
  app.service.state.phone.say(friend, '20001', '电脑上写的')
  tellAppState('resumed')
  await moveOnUntil(() => chat.conversation.state.get().messages.at(-1)?.content === '电脑上写的')
})

test("a chat that can't be loaded again shows the known messages and the reason for the failure", async () => {
  const { agent, messages } = friendOf('沈砚')
  const chat = await open(agent.id)
  await moveOnUntil(() => chat.conversation.state.get().messages.length === messages.length)
  chats.closeAll()
  app.service.faults.add({ path: '/deziv/chat/messages', refuse: { code: 500, message: '服务繁忙' } })
  const again = await open(agent.id)
  expect(again.conversation.state.get().messages).toHaveLength(messages.length)
  await moveOnUntil(() => vi.mocked(feedback.showToast).mock.calls.length > 0)
  expect(feedback.showToast).toHaveBeenCalledWith('服务繁忙')
})

test('the chat with an agent that was taken down is replaced by its chat history', async () => {
  const replace = vi.spyOn(router, 'replace').mockImplementation(() => {})
  createMicroChat(chats.openPage(), { agentId: '10995', sharedText: undefined, lockPackage: '', lockAppName: '' })
  await moveOnUntil(() => replace.mock.calls.length > 0)
  expect(replace.mock.calls[0]).toMatchObject(['/delistedChat', { agentId: '10995', kind: 'DEZIV' }])
})

test('a message to a friend who was removed on another device stays in the input, and the chat is emptied', async () => {
  const { agent } = chats.friendOf('陈皮')
  const chat = await open(agent.id)
  const { input, state } = chat.conversation
  app.service.state.phone.removeFriend('20001', agent.id)
  input.set('还在吗')
  void chat.sendText()
  await moveOnUntil(() => state.get().status === 'strangers')
  expect([state.get().messages, input.get()]).toEqual([[], '还在吗'])
})

test('a poke to an agent who is no longer a friend empties the chat and says why', async () => {
  const { agent } = chats.friendOf('陈皮')
  const chat = await open(agent.id)
  app.service.state.phone.removeFriend('20001', agent.id)
  await poke(chat)
  await moveOnUntil(() => chat.conversation.state.get().status === 'strangers')
  expect(vi.mocked(feedback.showToast).mock.calls).toEqual([['你们还不是好友']])
})

test('reloading the chat with an agent who is no longer a friend shows that the friendship has ended', async () => {
  const { agent } = chats.friendOf('陈皮')
  const chat = await open(agent.id)
  app.service.state.phone.removeFriend('20001', agent.id)
  await chat.refresh()
  expect([chat.conversation.state.get().status, vi.mocked(feedback.showToast).mock.calls]).toEqual(['strangers', []])
})

test('when an agent is deleted while its chat is open, the next message opens the chat history', async () => {
  const replace = vi.spyOn(router, 'replace').mockImplementation(() => {})
  const { id } = chats.friendOf('沈砚').agent
  const chat = await open(id)
  await apiPost('/phone/deleteDezIV', { query: { model_id: id } })
  chat.conversation.input.set('还在吗')
  void chat.sendText()
  await moveOnUntil(() => replace.mock.calls.length > 0)
  expect(replace.mock.lastCall).toMatchObject(['/delistedChat', { agentId: id, kind: 'DEZIV' }])
})

test('the chat with an agent opens once the agent has become a friend', async () => {
  const { phone, agents } = app.service.state
  const friends = phone.friendsOf('20001').map(({ agent }) => agent.id)
  const { id } =
    [...agents.values()].find((agent) => !agent.status && !friends.includes(agent.id)) ?? expect.unreachable()
  const chat = await open(id)
  const { state } = chat.conversation
  expect(state.get().status).toBe('strangers')
  phone.befriend('20001', id, '')
  chat.retry()
  await moveOnUntil(() => state.get().status === 'success')
  expect(state.get().messages.length).toBeGreaterThan(0)
})
