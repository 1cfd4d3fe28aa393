import { beforeEach, expect, test, vi } from 'vitest'
import type { JsonObject } from '@/core/json'
import { parseProactiveNotice } from '@/features/notices/systemNotices'
import { describeMessages } from './messageBanner'
import { dispatchPushNotice, type PushNoticesTools } from './pushNotices'

beforeEach(() => void vi.spyOn(console, 'debug').mockImplementation(() => {}))

function receive(...notices: (JsonObject | string)[]) {
  const done: unknown[] = []
  const tools: PushNoticesTools = {
    refreshCounts: () => done.push('counts'),
    refreshEnergy: () => done.push('energy'),
    isChatOpen: (agentId) => agentId === '10001',
    announceChatMessage: (agentId) => done.push(`reload ${agentId}`),
    queueProactiveNotice: () => done.push('proactive'),
    queueUrgentNotice: () => done.push('urgent'),
    showBanner: ({ title, message, opens }) => done.push([title, message, ...(opens ?? [])]),
  }
  for (const notice of notices) dispatchPushNotice(typeof notice === 'string' ? notice : JSON.stringify(notice), tools)
  return done
}

test.each<[JsonObject, unknown[]]>([
  [{ type: 'like' }, ['counts', ['有人 赞了你', '你的内容收到了一个赞 ❤️']]],
  [{ type: 'chat_message', model_id: ' 10001 ' }, ['counts', 'reload 10001']],
  [
    { type: 'chat_message', model_id: 10002, content: '在吗' },
    ['counts', 'reload 10002', ['新消息', '在吗', '/chat', '10002']],
  ],
  [{ type: 'chat_message' }, ['counts', ['新消息', '']]],
  [{ type: 'system_notice', noticeType: 'gift_share' }, ['counts', 'energy', ['收到礼物分成', '', '/systemMessage']]],
  [
    { type: 'sim_time_mail_reply', agentName: '沈砚', letterId: '../17 a' },
    [['沈砚寄来一封回信', '时光来信 · 点击拆信', '/simTimeMailLetter/..%2F17%20a']],
  ],
  [
    { type: 'sim_date_reminder', sessionId: 42 },
    ['counts', ['赴约即将开始', '约定的出发时间快到了', '/simDateSession', { sessionId: '42' }]],
  ],
  [
    { type: 'character_insight_completed', featureType: 'diary', modelId: 7 },
    [
      [
        '日记本生成完成',
        '内容已经可以查看 · 点击查看',
        '/characterInsight',
        { model_id: '7', model_name: '', avatar_url: '', result_id: '', feature_type: 'diary' },
      ],
    ],
  ],
  [
    { type: 'character_insight_completed', featureType: 'CONVERSATION_STORY' },
    [['对话故事生成完成', expect.anything(), '/characterInsight', expect.anything()]],
  ],
  [{ type: 'normal_notice' }, ['counts']],
  [{ type: 'something_new', content: '你好' }, [['通知', '你好']]],
  [{ type: 'constructor', title: '你好' }, [['你好', '']]],
  [{ type: 'urgent_notice' }, ['counts', 'urgent']],
])('handles the push notice %j', (notice, expected) => {
  expect(receive(notice)).toEqual(expected)
})

test('a broken notice is dropped and the next one still works', () => {
  expect(receive('{', '[]', { type: 'chat_message', sender_name: 5 }, { type: 7 }, { type: 'follow' })).toEqual([
    'counts',
    'counts',
    ['有人 关注了你', '有人关注了你'],
  ])
})

test('a banner for many messages names each agent once', () => {
  const messages = ['阿澈', '阿澈', '沈砚', '林晚', '老K'].map((agentName) =>
    parseProactiveNotice({ agentName, content: '在吗', modelId: 1 }),
  )
  expect(describeMessages(messages)).toMatchObject({ title: 'vu', message: '阿澈、沈砚、林晚 等发来 5 条新消息' })
  const paused = parseProactiveNotice({ notice_type: 'paused', content: '明天再聊', avatarUrl: '/a.jpg', modelId: 1 })
  expect(describeMessages([paused])).toMatchObject({ title: '主动消息已暂停', imageUrl: undefined })
})
