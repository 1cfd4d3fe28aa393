import { expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { isReady, openTestChat, readTimeline, until } from './testKit'

runTestService()

test('a chat opens, and a message is answered while it is read', async () => {
  const chat = openTestChat()
  await until(chat.state, isReady)
  const before = chat.state.get().messages.length
  expect(chat.agent.get().name).toBe('沈砚')

  chat.input.set('你今天好吗？')
  const sending = chat.sendMessage()
  const half = await until(chat.state, ({ messages }) => messages[0]?.typing === true && messages[0].content !== '')
  expect(half.busy).toBe(true)
  await sending
  expect(chat.state.get().messages).toHaveLength(before + 2)
  expect(readTimeline(chat).at(-2)).toBe('user: 你今天好吗？')
  expect(readTimeline(chat).at(-1)?.startsWith(`ai: ${half.messages[0]?.content}`)).toBe(true)
  expect([chat.input.get(), chat.state.get().busy]).toEqual(['', false])
})
