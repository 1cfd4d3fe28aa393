/*
 * Checks where a reported agent's chat opens, and which hint appears if it can't, by making the
 * lists of hidden conversations fail in different ways.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { runTestService } from '@/core/testKit'
import { findReportedChat } from './reportedChat'

const app = runTestService()

beforeEach(() => void vi.spyOn(console, 'debug').mockImplementation(() => {}))

const refuseLists = (code: number, ...paths: string[]) => {
  for (const path of paths) app.service.faults.add({ path, refuse: { code } })
}
/**
 * One address for each kind of conversation, so refusing both leaves no list answered.
 */
const LISTS = ['/message/hidden-conversations', '/deziv/chat/hidden-conversations']

test('a reported agent opens its archived chat if it was taken down, and otherwise its normal chat', async () => {
  const archived = { agentId: '10990', kind: 'ORDINARY', name: '雾港电台', reason: 'OFFLINE', canChat: false }
  expect(await findReportedChat('10990')).toMatchObject({ opens: ['/delistedChat', archived] })
  expect(await findReportedChat('10001')).toEqual({ opens: ['/chat', '10001'] })
  expect(await findReportedChat('40404')).toEqual({ hint: '你和这个智能体没有聊天记录' })
})

test("a hint tells why the chat with a reported agent can't be opened", async () => {
  // With one list missing, a chat found in the history still opens. Without one, the hint can't
  // claim that there was no chat, because the missing list might have had it.
  refuseLists(500, '/message/hidden-conversations')
  expect(await findReportedChat('10001')).toEqual({ opens: ['/chat', '10001'] })
  expect(await findReportedChat('40404')).toEqual({ hint: '聊天记录加载失败，请检查网络后重试' })
  app.service.faults.clear()
  // If both lists are refused this way, the history isn't asked at all, so even an agent with a
  // normal chat gets the hint.
  refuseLists(404, ...LISTS)
  expect(await findReportedChat('10001')).toEqual({ hint: '暂时无法查看聊天记录，请稍后再试' })
})
