import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { runTestService } from '@/core/testKit'
import { aiPricing, parseAiPricing } from '@/shared/pricing'
import { bannerSlot, toastSlot } from '@/ui/feedback/slots'
import { confirmInDialog } from '@/ui/sheets'
import { openReadyChat, readTimeline, runFastClock, waitUntil } from './testKit'

vi.mock('@/ui/sheets', async (load) => ({ ...(await load<object>()), confirmInDialog: vi.fn() }))

const app = runTestService()
runFastClock()
beforeEach(() => {
  vi.mocked(confirmInDialog).mockReset().mockResolvedValue(true)
})
afterEach(() => {
  for (const slot of [bannerSlot, toastSlot]) slot.clear()
  aiPricing.reset()
})

const banner = () => {
  const { title, message } = bannerSlot.get() ?? {}
  return `${title}: ${message}`
}

test('the chat is emptied only after the service has deleted the messages', async () => {
  const chat = await openReadyChat()
  const before = readTimeline(chat)
  vi.mocked(confirmInDialog).mockResolvedValueOnce(false)
  await chat.tools.clearChat()
  app.service.faults.add({ path: '/model/deleteMessageByUser', times: 1, refuse: { code: 400, message: '请稍等' } })
  await chat.tools.clearChat()
  expect([readTimeline(chat), banner(), chat.state.get().busy]).toEqual([before, '清空失败: 请稍等', false])

  app.service.faults.add({ path: '/model/deleteMessageByUser', times: 1, loseAnswer: true })
  await chat.tools.clearChat()
  expect([readTimeline(chat), banner()]).toEqual([[], '没有收到结果: 聊天已重新加载，请确认后再试'])

  // without a network nothing can be loaded either
  for (const path of ['/model/deleteMessageByUser', '/message/getMessageList'])
    app.service.faults.add({ path, loseAnswer: true })
  await chat.tools.clearChat()
  expect([chat.state.get().status, banner()]).toEqual(['error', '没有收到结果: 请检查网络，打开聊天确认后再试'])
})

test('if a cleared chat fails to reload, the user is told both, and unsent messages stay deleted', async () => {
  const chat = await openReadyChat()
  chat.input.set('#未完成 再说一次')
  await chat.sendMessage()
  await waitUntil(chat.state, ({ busy, messages }) => !busy && messages[0]?.failure !== undefined)
  app.service.faults.add({ path: '/message/getMessageList', times: 1, refuse: { code: 500, message: '开小差了' } })
  await chat.tools.clearChat()
  const { status, errorText } = chat.state.get()
  expect([status, errorText, banner()]).toEqual(['error', '开小差了', '清空成功: 当前聊天消息已清空'])
  await chat.loadChat()
  expect([chat.state.get().status, readTimeline(chat)]).toEqual(['success', []])
})

test("the chat can't be reset while a reply is being written", async () => {
  const chat = await openReadyChat()
  chat.input.set('你好')
  void chat.sendMessage()
  await waitUntil(chat.state, ({ busy }) => busy)
  await chat.tools.resetChat()
  expect(toastSlot.get()?.text).toBe('请等当前回复完成后再试')
  expect(confirmInDialog).not.toHaveBeenCalled()
  expect(app.service.seen.some(({ path }) => path === '/model/resetMessageByUser')).toBe(false)
})

test('opening a feature that is under maintenance shows a notice', async () => {
  const chat = await openReadyChat()
  chat.togglePanel('tools')
  aiPricing.set(parseAiPricing({ diaryEnabled: false, phoneInspectionEnabled: 0 }))
  chat.tools.openCharacterInsight('DIARY')
  expect([banner(), chat.openPanel.get()]).toEqual(['功能暂未开放: 查看日记本正在维护，请稍后再试', undefined])
  chat.tools.openPhoneInspection()
  expect(banner()).toBe('玩法暂未开放: 查手机玩法正在维护，请稍后再试')
})
