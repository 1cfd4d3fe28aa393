/*
 * Runs the reader against the test service and checks paging, text conversion, speakers and error
 * texts. Where a test needs a special answer, it adds a fault for the message path, and calling
 * what `add` returned takes that fault away again.
 */
import { expect, test } from 'vitest'
import { ApiException } from '@/core/api'
import { runTestService } from '@/core/testKit'
import { unknownDelistedChat } from '@/shared/delistedChats'
import type { ConversationRef } from '@/shared/records/references'
import { createDelistedReader, delistedErrorText } from './delistedReader'

const app = runTestService()
const MESSAGES = '/message/hidden-conversations/messages'

/**
 * Waits for both loads, because `open` returns before either has ended. `state` is a function so
 * that each use reads the present state and not an old one.
 */
async function openReader(chat: ConversationRef = unknownDelistedChat('10990', 'ORDINARY')) {
  const reader = createDelistedReader(chat)
  reader.open()
  await expect.poll(() => [reader.messages.state.get().loading, reader.chat.get().isUnknown]).toEqual([false, false])
  return { reader, state: () => reader.messages.state.get() }
}

test('a delisted chat that is opened by its URL loads its agent, and all messages back to the first one', async () => {
  const { reader, state } = await openReader()
  expect(reader.chat.get()).toMatchObject({ name: '雾港电台', reason: 'OFFLINE' })
  expect(state()).toMatchObject({ items: { length: 40 }, hasMore: true })
  expect(state().items[0]?.text).toContain('晚安')
  // At 40 texts a page, 130 messages take the first load and three more: 40, 80, 120, 130. The
  // list is newest first, so its last item is the chat's first message.
  while (state().hasMore) await reader.messages.loadMore()
  expect([state().items.length, state().items.at(-1)?.text]).toEqual([130, '我来了。'])
})

test('a reply in a chat with a friend shows the quoted message, and messages without text are left out', async () => {
  // Oldest first, as the service sends them, while the expected list is reversed. Message 2 has no
  // sender and counts as the agent's. Message 4 is only a picture, so four rows give three items.
  const items = [
    { id: 1, sender: 'USER', text: '<b>在</b>' },
    { id: 2, text: '在', quote_text: '在？' },
    { id: 3, sender: 'system', text: '对方撤回了一条消息' },
    { id: 4, text: '<img>' },
  ]
  app.service.faults.add({
    path: '/deziv/chat/hidden-conversations/messages',
    refuse: { code: 200, data: { items, next_before_id: null } },
  })
  const { reader, state } = await openReader(unknownDelistedChat('10995', 'DEZIV'))
  expect(state().items.map(({ from, text }) => `${from}: ${text}`)).toEqual([
    'system: 对方撤回了一条消息',
    'agent: 「在？」\n在',
    'user: 在',
  ])
  // Only the user is told apart here, so the system note also gets the friend's name.
  expect(state().items.map(reader.speakerOf)).toEqual(['阿白', '阿白', '我'])
})

test("the chat shows an error if the service can't page through it, and ends when a page repeats itself", async () => {
  const answer = (data: object) => app.service.faults.add({ path: MESSAGES, refuse: { code: 200, data } })
  const items = [{ id: 7, role: 'user', content: '在' }]
  // Has a message but nothing to page with, which the reader reports as an error on the first
  // page.
  const repair = answer({ items })
  const { reader, state } = await openReader()
  expect(delistedErrorText(state().error)).toBe('暂时无法查看这段聊天记录，可以先点右上角导出备份')
  repair()
  // The same answer comes twice. At first its cursor is new, so there seems to be more. The second
  // time it equals the cursor that was sent, so paging ends, and message 7 is still there once.
  answer({ items, next_before_order: 5, next_before_id: 7, has_more: true })
  await reader.messages.refresh()
  expect(state().hasMore).toBe(true)
  await reader.messages.loadMore()
  expect(state()).toMatchObject({ items: { length: 1 }, hasMore: false })
})

test.each([
  [new ApiException('x', 404), '暂时无法查看这段聊天记录，请稍后再试'],
  [new ApiException('x', 42900), '查看太频繁，请稍后再试'],
  [new ApiException('服务维护中', 500), '服务维护中'],
  [new TypeError('x'), '聊天记录加载失败，请检查网络后重试'],
])('the error "%s" is shown as "%s"', (error, text) => expect(delistedErrorText(error)).toBe(text))
