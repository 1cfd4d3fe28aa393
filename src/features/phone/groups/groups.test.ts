import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { moveOnUntil, runFastClock } from '@/core/fastClock'
import { router } from '@/core/router'
import { createPageLife, type PageLife } from '@/core/router/pageLife'
import { runTestService } from '@/core/testKit'
import { groupRoad } from '@/shared/microChat/roads'
import * as feedback from '@/ui/feedback'
import { createGroupChat, isSeen } from './chat/groupChat'
import { readGroup } from './group'

vi.mock('@/ui/feedback', async (load) => ({ ...(await load<typeof feedback>()), showToast: vi.fn() }))

const app = runTestService()
runFastClock()
const pages = new Set<PageLife>()
const closed = vi.fn()
beforeEach(() => {
  vi.spyOn(router, 'canPop').mockReturnValue(true)
  vi.spyOn(console, 'debug').mockImplementation(() => {})
})
afterEach(() => {
  for (const page of pages) page.end()
  pages.clear()
  vi.clearAllMocks()
})

const firstOf = <T>([first]: readonly T[]): T => first ?? expect.unreachable()
const groupsOf = () => app.service.state.phone.groupsOf('20001')
const told = () => vi.mocked(feedback.showToast).mock.calls.map(([text]) => text)

function openPage() {
  const page = createPageLife(`page-${pages.size}`, '/', { isTop: () => true, close: closed, changed() {} })
  pages.add(page)
  return page
}

async function openChat() {
  const { id } = firstOf(groupsOf())
  const chat = createGroupChat(openPage(), id, '群聊')
  const { conversation, group } = chat
  await moveOnUntil(() => conversation.state.get().status === 'success' && !group.state.get().loading)
  return chat
}

test('reads the old and new field names of a group, and keeps known values that are missing in an answer', () => {
  const members = {
    data: { list: [{ model_id: 7, available: 'false' }, { name: '没有编号' }, { id: 8, isAvailable: 1 }] },
  }
  const known = readGroup({ group_name: '夜谈', background_url: '/a.jpg', memberList: members, nickname: '掌柜' })
  expect(known).toMatchObject({
    members: [
      { agentId: '7', name: '已失效智能体', isAvailable: false, unavailableReason: '已转为私密或暂不可用' },
      { agentId: '8', name: '智能体', isAvailable: true },
    ],
  })
  expect(readGroup({ groupName: ' ', members: [] }, known)).toEqual({ ...known, nickname: '我' })
  expect(readGroup({ chatBackgroundUrl: 'null' }, known).backgroundUrl).toBe('')
  expect(readGroup({ members: [{ name: '没有编号' }] }).members).toEqual([])
})

test('a load that started before a message was deleted or changed does not undo that', async () => {
  const chat = await openChat()
  const [first, second] = chat.conversation.state.get().messages
  const read = () => chat.conversation.state.get().messages[0]
  const old = { code: 200, data: await groupRoad.load(chat.groupId) }
  app.service.faults.add({ path: '/deziv/group/*', method: 'GET', times: 1, delay: 3000, refuse: old })
  const loading = chat.conversation.load()
  app.service.faults.add({ path: '/deziv/group/*', method: 'DELETE', times: 1, loseAnswer: true })
  await chat.deleteMessage(first?.id ?? '')
  chat.conversation.revise(second?.id ?? '', (message) => ({ ...message, content: '改过的话' }))
  const changed = { id: second?.id, content: '改过的话' }
  expect(read()).toMatchObject(changed)
  await loading
  expect(read()).toMatchObject(changed)
})

test('if no member of the group can reply, the user is told so, and the text stays in the input', async () => {
  const group = firstOf(groupsOf())
  for (const agent of group.members) Object.assign(agent, { status: 'PRIVATE', authorId: '20002' })
  const chat = await openChat()
  chat.conversation.input.set('有人吗')
  await chat.sendText()
  expect([told(), chat.conversation.input.get()]).toEqual([
    ['群内暂无可回复的智能体，请先在群设置中更换成员'],
    '有人吗',
  ])
})

test('mentioning a member keeps the text in the input', async () => {
  const { conversation, mention } = await openChat()
  conversation.input.set('明天见')
  mention('陈皮')
  expect(conversation.input.get()).toBe('@陈皮 明天见')
  mention()
  expect(conversation.input.get()).toBe('@陈皮 明天见@')
})

test('a refused message returns to the input, and an internal error is shown in plain words', async () => {
  const chat = await openChat()
  const refuse = { code: 500, message: '服务器内部错误' }
  app.service.faults.add({ path: '/deziv/group/*', method: 'POST', times: 1, refuse })
  chat.conversation.input.set('在吗')
  await chat.sendText()
  expect([told(), chat.conversation.input.get()]).toEqual([['AI 服务暂时不可用，请重试'], '在吗'])
  expect(
    chat.conversation.state
      .get()
      .messages.filter(isSeen)
      .some(({ content }) => content === '在吗'),
  ).toBe(false)
})

test('changes to a group show in its open chat, even if their answers are lost', async () => {
  const chat = await openChat()
  const { group } = chat
  const namesOf = () => group.state.get().value?.members.map(({ name }) => name)
  const lose = () => app.service.faults.add({ path: '/deziv/group/*', times: 1, loseAnswer: true })
  const friend = app.service.state.phone.friendsOf('20001').find(({ agent }) => agent.name === '林惊蛰')
  lose()
  await group.invite([friend?.agent.id ?? ''])
  expect(namesOf()).toEqual(['沈砚', '便利店小满', '陈皮', '林惊蛰'])
  lose()
  await group.dismiss(group.state.get().value?.members[0] ?? expect.unreachable())
  expect(namesOf()).toEqual(['便利店小满', '陈皮', '林惊蛰'])
  app.service.faults.add({ path: '/deziv/group/*', times: 1, refuse: { code: 400, message: '名称违规' } })
  await group.rename('打烊')
  expect(told()).toEqual(['已邀请智能体入群', '已移除智能体', '名称违规'])
  expect(group.state.get().value?.name).toBe('深夜不打烊')
  chat.conversation.input.set('明天')
  lose()
  await group.delete()
  expect([groupsOf().length, told().at(-1), closed.mock.calls.length]).toEqual([1, '群聊已删除', 1])
  expect(chat.conversation.input.get()).toBe('')
})

test('the chat of a group that no longer exists closes, and its draft is deleted', async () => {
  const chat = await openChat()
  chat.conversation.input.set('明天')
  const { phone } = app.service.state
  for (const { id } of firstOf(groupsOf()).members.slice(1)) phone.removeFriend('20001', id)
  await chat.sendText()
  await vi.waitFor(() => expect(closed).toHaveBeenCalledOnce())
  expect([told().at(-1), chat.conversation.input.get()]).toEqual(['群聊已解散', ''])
})
