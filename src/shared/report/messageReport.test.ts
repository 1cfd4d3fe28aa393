import { expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { sendContentReport } from './api'
import { isServerMessageId, type ReportedMessage, sendMessageReport } from './messageReport'

const app = runTestService()

const message: ReportedMessage = { messageId: '88/1', agentId: '10001', agentName: '沈砚', scene: 'ORDINARY' }

test('if the service takes no reports of messages, the agent is reported with the id of the message', async () => {
  await sendMessageReport(message, 'SPAM', '广告')
  app.service.faults.add({ path: '/content-report/message/*', refuse: { code: 404, status: 404 } })
  await sendMessageReport(message, 'SPAM', undefined)
  expect(app.service.seen.map(({ path }) => decodeURIComponent(path))).toEqual([
    '/content-report/message/88/1',
    '/content-report/message/88/1',
    '/content-report/standard-agent/10001',
  ])
  expect(app.service.seen[2]?.body).toEqual({ reasonCode: 'SPAM', description: '[消息举报 消息ID:88/1]' })
  await expect(sendMessageReport({ ...message, agentId: ' ' }, 'SPAM', undefined)).rejects.toThrow('暂不支持')
})

test('messages that the service does not know are recognized by their ids', () => {
  const ids = ['123', 'ai_1', 'typing_x', 'pending_background_user', ' ', 'null', 'gift_1']
  expect(ids.map(isServerMessageId)).toEqual([true, false, false, false, false, false, true])
})

test('a report is sent to the URL for its kind of content, with its id encoded', async () => {
  const report = { reasonCode: 'SPAM', description: undefined } as const
  await sendContentReport('user-bio', 'a/../b', report)
  expect(app.service.seen.at(-1)).toMatchObject({
    path: '/content-report/user-bio/a%2F..%2Fb',
    body: { reasonCode: 'SPAM', description: null },
  })
})

test('the agent is not reported if the reported message no longer exists', async () => {
  app.service.faults.add({ path: '/content-report/message/*', refuse: { code: 404, message: '消息不存在' } })
  await expect(sendMessageReport(message, 'SPAM', '广告')).rejects.toThrow('消息不存在')
  expect(app.service.seen).toHaveLength(1)
})
