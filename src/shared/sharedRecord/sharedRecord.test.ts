/*
 * Checks which shared records open a page and what data that page receives, with the router's
 * `push` replaced so that nothing navigates.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { router } from '@/core/router'
import { parseSharedMessage, readSharedMessages } from '@/shared/records/sharedMessage'
import { isOwnSharedMessage, openSharedChatRecord } from './sharedRecord'

afterEach(() => vi.restoreAllMocks())

test('a shared chat record opens with all its data, and not without messages or an agent', () => {
  const push = vi.spyOn(router, 'push').mockResolvedValue(undefined)
  // The spaces and lower case show that the sender type is trimmed and compared without regard to
  // case.
  const mine = parseSharedMessage({ id: 7, sender_type: ' user ', text: '你好' })
  expect(isOwnSharedMessage(mine)).toBe(true)
  const record = {
    messages: [mine],
    agentId: ' 10001 ',
    targetType: 'model',
    profileType: 'casual',
    agentName: '沈砚',
    agentAvatarUrl: '',
    backgroundUrl: '',
  }
  // The first two calls must return early, one for its empty list and one for its blank agent id,
  // so only the third reaches `push`.
  openSharedChatRecord({ ...record, messages: [] })
  openSharedChatRecord({ ...record, agentId: ' ' })
  openSharedChatRecord(record)
  expect(push).toHaveBeenCalledTimes(1)
  const [location, args] = push.mock.calls[0] ?? []
  expect([location, args]).toMatchObject(['/sharedChatRecord', { agent_id: '10001' }])
  // Reading the pushed messages back must give the original message, so writing and reading have
  // to stay in step.
  expect(readSharedMessages((args as { messages: unknown }).messages)).toEqual([mine])
})
