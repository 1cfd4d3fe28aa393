import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { moveOnUntil, runFastClock } from '@/core/fastClock'
import type { PageLife } from '@/core/router/pageLife'
import { runTestService } from '@/core/testKit'
import * as shortage from '@/shared/energyShortage'
import * as editing from '@/shared/microChat/MessageEditDialog'
import type { MicroChatMessage } from '@/shared/microChat/records/message'
import { parseSticker } from '@/shared/microChat/records/sticker'
import * as feedback from '@/ui/feedback'
import * as sheets from '@/ui/sheets'
import { giveGift, poke, proposeRomance } from './deeds'
import { actOnMessage } from './messageActions'
import { listMessageActions } from './messageMenu'
import type { MicroChat } from './microChat'
import { sendSharedPicture } from './pictures'
import { runChats } from './testKit'
import * as gifts from './view/GiftSheet'

vi.mock('@/ui/feedback', async (load) => ({ ...(await load<typeof feedback>()), showToast: vi.fn() }))
vi.mock('@/ui/sheets', async (load) => ({
  ...(await load<typeof sheets>()),
  confirmInDialog: vi.fn(async () => true),
  showConfirmSheet: vi.fn(async () => true),
}))
vi.mock('@/shared/energyShortage', () => ({ showEnergyShortageDialog: vi.fn() }))
vi.mock('@/shared/microChat/MessageEditDialog', () => ({ editMessageInDialog: vi.fn() }))
vi.mock('./view/GiftSheet', () => ({ chooseGift: vi.fn() }))

const app = runTestService()
runFastClock()
const { friendOf, open, bodiesOf } = runChats(app)
beforeEach(() => {
  vi.spyOn(console, 'debug').mockImplementation(() => {})
})
afterEach(() => {
  vi.clearAllMocks()
})

const openChat = (name: string) => open(friendOf(name).agent.id)
const toasts = () => vi.mocked(feedback.showToast).mock.calls.map(([text]) => text)
const messagesOf = ({ conversation }: MicroChat) => conversation.state.get().messages
const wordsOf = (chat: MicroChat) => messagesOf(chat).map(({ content }) => content)
const rest = (chat: MicroChat) => moveOnUntil(() => !chat.conversation.state.get().isBusy)

test("a poke is sent once if the service's answers are lost, and gets no reply if the user has no energy", async () => {
  const chat = await openChat('沈砚')
  app.service.faults.add({ path: '/deziv/chat/poke', times: 2, loseAnswer: true })
  await poke(chat)
  await moveOnUntil(() => messagesOf(chat).at(-2)?.messageType === 'POKE')
  expect(toasts()).toEqual([])
  expect(new Set(bodiesOf('/deziv/chat/poke').map(({ requestId }) => requestId)).size).toBe(1)
  expect(messagesOf(chat).filter(({ messageType }) => messageType === 'POKE')).toHaveLength(1)

  const { purse } = app.service.state.people.get('20001') ?? expect.unreachable()
  purse.pay('energy', purse.energy, '测试')
  await poke(chat)
  expect(shortage.showEnergyShortageDialog).toHaveBeenCalledOnce()
  expect(messagesOf(chat).at(-1)?.messageType).toBe('POKE')
})

test("a proposal and the agent's answer appear as cards, and a failed proposal can be deleted", async () => {
  const chat = await openChat('小满')
  const asked = proposeRomance(chat)
  await moveOnUntil(() => messagesOf(chat).at(-1)?.romance?.state === 'PENDING')
  await asked
  await rest(chat)
  expect(
    messagesOf(chat)
      .slice(-2)
      .map(({ romance }) => romance?.state),
  ).toEqual(['PENDING', 'REJECTED'])
  app.service.faults.add({ path: '/deziv/chat/romance/propose', times: 1, refuse: { code: 500, message: '服务繁忙' } })
  await proposeRomance(chat)
  expect([messagesOf(chat).at(-1)?.sendStatus, toasts()]).toEqual(['FAILED', ['服务繁忙']])
  // new messages appear below the failed one
  chat.conversation.input.set('没关系')
  await chat.sendText()
  await rest(chat)
  const failed = messagesOf(chat).findIndex(({ sendStatus }) => sendStatus === 'FAILED')
  expect(wordsOf(chat)[failed + 1]).toBe('没关系')
  // a message that the service never received is deleted without a request
  await actOnMessage('delete', chat, messagesOf(chat)[failed] ?? expect.unreachable())
  expect(messagesOf(chat)[failed - 1]?.romance?.state).toBe('REJECTED')
  expect(wordsOf(chat)[failed]).toBe('没关系')
})

test('an accepted proposal makes the user and the agent a couple at once', async () => {
  const friend = friendOf('小满')
  for (let line = 0; line < 5; line++) app.service.state.phone.say(friend, '20001', '在吗')
  const chat = await openChat('小满')
  expect(chat.header.get().romance.status).toBe('NONE')
  await proposeRomance(chat)
  expect(chat.header.get().romance.status).toBe('ACTIVE')
})

test("a gift is given once, even if the service's answer is lost", async () => {
  const chat = await openChat('沈砚')
  vi.mocked(gifts.chooseGift).mockImplementation(async (_agentId, _name, [item]) => ({
    productId: item?.productId ?? '',
    note: '给你',
    forgetNote() {},
  }))
  app.service.faults.add({ path: '/deziv/micro-store/inventory/*', times: 1, loseAnswer: true })
  const given = () => messagesOf(chat).filter(({ storeCard }) => storeCard?.buyerNote === '给你')
  await giveGift(chat)
  await moveOnUntil(() => given().length > 0)
  expect([given().length, toasts()]).toEqual([1, ['礼物已送给沈砚']])
  await giveGift(chat)
  await giveGift(chat)
  expect(toasts().at(-1)).toBe('还没有可赠送的已购商品')
})

test('the menu of a message contains only the actions that are possible for it', async () => {
  const chat = await openChat('渡鸦七号')
  const labels = (message: Partial<MicroChatMessage>) =>
    listMessageActions({ ...(messagesOf(chat)[0] as MicroChatMessage), id: '7', ...message }).map(({ label }) => label)
  const own = { isMine: true, requestId: 'a' }
  expect(labels(own)).toEqual(['多选分享', '复制', '修改', '撤回', '删除'])
  expect(labels({ ...own, messageType: 'IMAGE' })).toEqual(['多选分享', '复制', '撤回', '删除'])
  expect(labels({ ...own, id: 'a', sendStatus: 'SENDING' })).toEqual(['多选分享', '复制'])
  expect(labels({ ...own, id: 'a', sendStatus: 'FAILED' })).toEqual(['多选分享', '复制', '删除'])
  expect(labels({ isMine: false })).toEqual(['多选分享', '复制', '修改', '回溯', '删除', '举报'])
  expect(labels({ isMine: false, id: 'ai_7' })).toEqual(['多选分享', '复制', '修改', '回溯', '删除'])
})

test('going back first ends the selection of messages, and only then leaves the chat', async () => {
  const chat = await openChat('沈砚')
  const { guards } = chat.page as PageLife
  await actOnMessage('select', chat, messagesOf(chat)[0] ?? expect.unreachable())
  expect(chat.selection.isOn()).toBe(true)
  expect([await guards.ask(), chat.selection.isOn(), await guards.ask()]).toEqual([false, false, true])
})

test('an edited message gets its old text back when the service refuses the change', async () => {
  const chat = await openChat('渡鸦七号')
  const message = messagesOf(chat)[0] ?? expect.unreachable()
  const seen: string[] = []
  const change = (text: string) =>
    vi.mocked(editing.editMessageInDialog).mockImplementationOnce(async ({ onSave }) => {
      const saving = onSave(text)
      seen.push(wordsOf(chat)[0] ?? '')
      return saving.then(
        () => text,
        () => undefined,
      )
    })
  app.service.faults.add({ path: '/deziv/chat/messages/*', times: 1, refuse: { code: 400 } })
  change('甲')
  await actOnMessage('edit', chat, message)
  expect([seen, wordsOf(chat)[0], toasts()]).toEqual([['甲'], message.content, []])
  change('乙')
  await actOnMessage('edit', chat, message)
  await chat.conversation.load()
  expect([wordsOf(chat)[0], toasts()]).toEqual(['乙', ['已修改']])
})

test('a message can be deleted, or recalled until the next load, and all messages after it can be deleted', async () => {
  const chat = await openChat('沈砚')
  const [first, second, third] = messagesOf(chat)
  if (!first || !second || !third) return expect.unreachable()
  app.service.faults.add({ path: '/deziv/chat/messages/*', times: 1, loseAnswer: true })
  const loading = chat.conversation.load()
  await actOnMessage('delete', chat, first)
  await loading
  expect(messagesOf(chat)).not.toContain(first)
  await actOnMessage('recall', chat, third)
  expect(wordsOf(chat)[1]).toBe('你撤回了一条消息')
  app.service.state.phone.say(friendOf('沈砚'), '20001', '电脑上写的')
  await chat.conversation.look()
  expect([wordsOf(chat)[1], wordsOf(chat).at(-1)]).toEqual(['你撤回了一条消息', '电脑上写的'])
  await chat.conversation.load()
  expect(wordsOf(chat)[1]).toBe(third.content)
  await actOnMessage('rollback', chat, second)
  await moveOnUntil(() => chat.conversation.state.get().status === 'success')
  expect(wordsOf(chat)).toEqual([second.content])
  // a message that the service has refused doesn't count as a later one
  app.service.faults.add({ path: '/deziv/chat/send', times: 1, refuse: { code: 400 } })
  await chat.sendSticker(parseSticker({ id: 'system-cat-happy-v1' }))
  expect(messagesOf(chat)).toHaveLength(2)
  await actOnMessage('rollback', chat, second)
  expect(toasts().at(-1)).toBe('这已经是最后一条消息')
  expect(vi.mocked(sheets.showConfirmSheet).mock.calls).toHaveLength(1)
})

test('a picture is deleted from the service if its message was refused, but not if the answer was lost', async () => {
  const chat = await openChat('沈砚')
  const gif = 'data:image/gif;base64,R0lGODlhAQABAAAAACw='
  const discards = () => bodiesOf('/upload/discardImage').length
  app.service.faults.add({ path: '/deziv/chat/send', times: 1, refuse: { code: 400, message: '图片未通过审核' } })
  await sendSharedPicture(chat, gif)
  await moveOnUntil(() => discards() === 1)
  expect(messagesOf(chat).at(-1)).toMatchObject({ messageType: 'IMAGE', sendStatus: 'FAILED' })
  app.service.faults.add({ path: '/deziv/chat/send', times: 1, loseAnswer: true })
  await sendSharedPicture(chat, gif)
  await moveOnUntil(() => messagesOf(chat).some(({ image, isMine }) => isMine && image?.imageUrl?.includes('/media/')))
  expect(discards()).toBe(1)
  // if the answer with the refusal gets lost, the message is sent again with the same picture
  const uploads = () => bodiesOf('/upload/uploadChatImage').length
  const [before, refusal] = [uploads(), { path: '/deziv/chat/send', times: 1, refuse: { code: 400 } }]
  app.service.faults.add({ ...refusal, cutAfter: 0 })
  app.service.faults.add(refusal)
  void sendSharedPicture(chat, gif)
  expect(await moveOnUntil(() => messagesOf(chat).at(-1)?.sendStatus === 'FAILED')).toBeLessThan(60)
  expect(uploads() - before).toBe(1)
  // if the upload fails, the message can't have been sent, so nothing waits for a reply
  app.service.faults.add({ path: '/upload/uploadChatImage', times: 1, loseAnswer: true })
  await sendSharedPicture(chat, gif)
  const from = Date.now()
  await rest(chat)
  expect(Date.now() - from).toBeLessThan(20_000)
  expect(messagesOf(chat).at(-1)?.sendStatus).toBe('FAILED')
  expect(toasts().at(-1)).toBe('网络连接失败')
})
