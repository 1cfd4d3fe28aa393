/*
 * Checks how chats with removed agents are read, recognized, looked up and merged into the
 * conversation list. The parsers and the merge get plain values, while the lookup runs against the
 * test service. There the order of steps matters: the faults make the list request fail in one way
 * and then in another.
 */
import { expect, test } from 'vitest'
import { ApiException } from '@/core/api'
import { runTestService } from '@/core/testKit'
import {
  delistedMatchesQuery,
  findDelistedConversation,
  mergeDelistedByTime,
  probeDelistedConversation,
  unknownDelistedChat,
} from '.'
import { parseHiddenConversation } from './delistedChat'
import { isAgentGoneError } from './lookUp'
import { parseMessagePage } from './messages'

const app = runTestService()
const GONE = new ApiException('智能体不存在', 40331)
const LIST = '/message/hidden-conversations'

test('a delisted chat is read from all versions of both services', () => {
  const chat = parseHiddenConversation(
    { modelId: 7, kind: ' dezIV ', reason: 'removed', last_active: '1700000000000', startedAt: '2024-05-01 08:30' },
    'ORDINARY',
  )
  expect(chat).toMatchObject({ agentId: '7', kind: 'DEZIV', reason: 'REMOVED', canChat: false })
  expect([chat.lastActive?.getTime(), chat.startedAt?.getHours()]).toEqual([1_700_000_000_000, 8])
  // The second argument is only a fallback for an unknown kind: "group" becomes "DEZIV" here,
  // while " dezIV " above won over "ORDINARY".
  expect(parseHiddenConversation({ kind: 'group', can_chat: 2 }, 'DEZIV')).toMatchObject({
    kind: 'DEZIV',
    reason: 'UNAVAILABLE',
    canChat: true,
  })
  expect(
    [' 已删', '', '晚安', '早'].map((query) => delistedMatchesQuery({ ...chat, lastMessage: '晚安' }, query)),
  ).toEqual([true, true, true, false])
})

test('messages of normal chats and of the messenger are read into the same form', () => {
  const ordinary = parseMessagePage(
    {
      items: [{ id: 1, role: 'user', content: '<b>在</b>', created_at: '2024-05-01 08:30', order: '3' }],
      nextBeforeId: null,
    },
    'ORDINARY',
  )
  // The key `nextBeforeId` makes the page viewable even though its value is null. The messenger
  // page below has only an "after" cursor, so it isn't viewable.
  expect(ordinary).toMatchObject({ isViewable: true, hasMore: false, before: { id: undefined } })
  expect(ordinary.messages[0]).toMatchObject({ id: '1', role: 'user', content: '<b>在</b>', place: '3' })
  const micro = parseMessagePage(
    {
      items: [{ id: 2, text: '好', createTime: '2024-05-01 08:30', quote_text: '在？' }],
      next_after_time: 'x',
      has_more: 1,
    },
    'DEZIV',
  )
  expect(micro).toMatchObject({ isViewable: false, hasMore: true, after: { place: 'x' } })
  expect(micro.messages[0]).toMatchObject({ role: 'AGENT', quote: '在？', place: '2024-05-01 08:30' })
  expect(parseMessagePage('x', 'DEZIV').messages).toEqual([])
})

// A code in the error's data wins over the error's own code, so 40431 counts and 400 doesn't. The
// word "拉黑" rules out a block, which has the same code.
test.each([
  [GONE, true],
  [new ApiException('已被作者拉黑', 40331), false],
  [new ApiException('', 400, { code: '40431' }), true],
  [new TypeError(), false],
])('the error "%s" means that the agent is gone: %s', (error, isGone) => expect(isAgentGoneError(error)).toBe(isGone))

test('a delisted chat is found in the list, or else by its messages', async () => {
  const { faults } = app.service
  expect(await probeDelistedConversation(' 10990 ')).toMatchObject({ name: '雾港电台' })
  // This failure has another code, so the probe ends before it asks for the list, which does
  // contain the chat.
  expect(await probeDelistedConversation('10990', new ApiException('服务繁忙', 500))).toBeUndefined()
  faults.add({ path: LIST, times: 1, refuse: { code: 500 } })
  expect(await probeDelistedConversation('10001', GONE)).toEqual(unknownDelistedChat('10001', 'ORDINARY'))
  expect(await probeDelistedConversation('10999', GONE)).toBeUndefined()
  // A 404 means that there is no such list. The probe then stops without trying the messages,
  // which were enough for this agent after the 500.
  faults.add({ path: LIST, refuse: { code: 404, status: 404 } })
  expect(await probeDelistedConversation('10001', GONE)).toBeUndefined()
  const shown = { name: '沈砚', avatarUrl: '/media/avatars/10001.jpg' }
  expect(await findDelistedConversation('ORDINARY', '10001', shown)).toEqual({
    ...unknownDelistedChat('10001', 'ORDINARY'),
    ...shown,
  })
})

test('delisted chats are sorted into the conversations by their last activity', () => {
  // The first "noon" wins over the second, and "listed" is dropped if the conversations already
  // contain it.
  const delisted = [
    ['noon', 12],
    ['old', 3],
    ['listed', 20],
    ['new', 22],
    ['noon', 1],
    ['even', 9],
    ['never', undefined],
  ].map(([agentId, hour]) => ({
    ...unknownDelistedChat(String(agentId), 'ORDINARY'),
    lastActive: hour === undefined ? undefined : new Date(Number(hour)),
  }))
  const merge = (conversations: [string, number?][], hasMore: boolean) =>
    mergeDelistedByTime({
      conversations,
      delisted,
      idOf: ([id]) => id,
      timeOf: ([, hour]) => hour,
      isLeading: ([id]) => id === 'system',
      hasMore,
    })
      .map((one) => ('delisted' in one ? `-${one.delisted.agentId}` : one.conversation[0]))
      .join(' ')
  const listed: [string, number?][] = [['system', 1], ['listed', 15], ['timeless'], ['nine', 9]]
  // "noon" (12) goes before "nine" (9), but "even" has the same time and goes after it. "timeless"
  // pulls in no chats.
  expect(merge(listed, false)).toBe('system -new listed timeless -noon nine -even -old -never')
  // The oldest loaded time is 9, so "old" (3) and "never" wait for further pages.
  expect(merge(listed, true)).toBe('system -new listed timeless -noon nine -even')
  // A leading conversation's time doesn't count, so nothing can be placed while more pages may
  // come.
  expect([merge([['system']], true), merge([['system']], false)]).toEqual([
    'system',
    'system -new -listed -noon -even -old -never',
  ])
})
