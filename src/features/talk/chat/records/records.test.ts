/*
 * Feeds hand-written service answers straight into the parsers of messages, affinity, gifts and
 * models, then checks the records that come out. The history page and a set of hand-made items
 * also go through `mergeTimeline`, and the last test goes the other way, from settings to a
 * request body. No service runs here. Many cases use `toMatchObject`, so a field that a row
 * doesn't mention isn't checked.
 */
import { expect, test } from 'vitest'
import { readGiftEvent } from '@/shared/gifts'
import { chooseModel, parseChatModel, parseChatModelList } from '@/shared/models/chatModel'
import { buildChatBody } from '../api'
import { mergeTimeline } from '../timeline'
import { affinityFromPayload, parseAffinity } from './affinity'
import { makeMessage, parseChatReply, parseHistory, parseHistoryMessage } from './message'

test('reads messages with the field names of all versions of the service', () => {
  // `replyId` fills in because `id` is absent, and the number 12 becomes the text "12". The
  // expected date counts months from 0, so `2026, 2, 1` is the first of March.
  expect(
    parseHistoryMessage({
      replyId: 12,
      role: 'assistant',
      content: '你好',
      reasoningContent: '想',
      created_at: '2026-03-01 08:00:00',
      has_voice: ' TRUE ',
      order: '7',
      message_type: 2,
    }),
  ).toMatchObject({
    id: '12',
    role: 'ai',
    reasoning: '想',
    createdAt: new Date(2026, 2, 1, 8),
    hasVoice: true,
    hasReset: false,
    sequence: 7,
    messageType: 2,
  })
  // The role is compared exactly: "Assistant" with a capital isn't "assistant", so the message
  // counts as the user's.
  const bare = parseHistoryMessage({ content: '?', role: 'Assistant', has_reset: 'no' })
  expect(bare).toMatchObject({ role: 'user', sequence: 0, hasReset: false })
  // Without an id, one is made from the clock in microseconds, which has 16 digits at present.
  expect(bare.id).toMatch(/^msg_\d{16}$/)
  // The page is sorted by `order` before times are read. Item 2 has no readable time, so it takes
  // 08:00 from item 1, not 08:02 from item 3.
  const page = parseHistory([
    { id: '3', order: 3, created_at: '2026-03-01 08:02:00' },
    { id: '2', order: 2, created_at: 'gestern' },
    { id: '1', order: 1, created_at: '2026-03-01 08:00:00' },
  ])
  // Items 1 and 2 now share 08:00, so their sequence decides, and the higher one comes first.
  expect(mergeTimeline(page).map(({ id }) => id)).toEqual(['3', '2', '1'])
})

// Only the first element of a filled array is read. An empty array isn't unwrapped, so its own
// text "[]" becomes the content. The id "ai_9" comes from the start time 9 passed below.
test.each([
  [[{ content: '一', reply_id: 3 }, {}], { id: '3', content: '一' }],
  [
    { content: '二', hasVoice: 'yes', voice_url: '/a.mp3' },
    { id: 'ai_9', hasVoice: true, voiceUrl: '/a.mp3' },
  ],
  [[], { id: 'ai_9', content: '[]' }],
  [null, { id: 'ai_9', content: '' }],
])('reads a reply that was not streamed: %j', (data, reply) => {
  expect(parseChatReply(data, 9)).toMatchObject({ role: 'ai', ...reply })
})

test('the timeline is sorted by time, sequence and id, newest first, and contains each id once', () => {
  const item = (id: string, time: number, sequence = 0, content = '') =>
    makeMessage({ id, role: 'ai', createdAt: new Date(time), sequence, content })
  // `c` and `d` have the same time and sequence, so the id decides. `a` comes twice, and the later
  // copy with the new content wins.
  const merged = mergeTimeline([item('a', 1), item('b', 2, 1), item('c', 2, 2), item('d', 2, 2), item('a', 1, 0, '新')])
  expect(merged.map(({ id, content }) => id + content)).toEqual(['d', 'c', 'b', 'a新'])
})

test('a gift without an order number is sorted by its time', () => {
  // An `eventOrder` of 0 counts as missing and is replaced by the creation time in milliseconds.
  const gift = readGiftEvent({ id: 1, created_at: '2026-03-01 08:00:00', gift_name: '茶', eventOrder: 0 })
  expect([gift.giftName, gift.eventOrder]).toEqual(['茶', new Date(2026, 2, 1, 8).getTime()])
})

// The numbers are level, affinity, progress and span. A missing level becomes 1 but a null one 0,
// and a span of 0 is raised to 1.
test.each([
  [{ affinity: { level: 3, affinity: 120, levelProgress: 20, levelSpan: 50 } }, [3, 120, 20, 50]],
  [{ affinity: 120, dailyCapReached: 'true' }, [1, 120, 0, 1]],
  [{ level: null, levelSpan: 0 }, [0, 0, 0, 1]],
  [{ content: '你好' }, undefined],
])('reads the affinity from %j', (payload, numbers) => {
  const found = affinityFromPayload(payload)
  // `found &&` lets the last row compare undefined with undefined instead of failing on a
  // property.
  expect(found && [found.level, found.affinity, found.levelProgress, found.levelSpan]).toEqual(numbers)
  expect(found?.dailyCapReached ?? false).toBe(false)
  expect(parseAffinity([1])).toBeUndefined()
})

// A missing field and a null one differ: no status gives "SMOOTH", null gives "UNAVAILABLE". Costs
// are cut, so 2.9 becomes 2. Prices per thousand are multiplied by 1000 and rounded: 1.5 gives
// 1500, while 0.0004 gives 0.4 and so 0.
test.each([
  [{}, { costPerMsg: 1, enabled: true, serviceStatus: 'SMOOTH', hasAccess: true, chatPassCovered: true }],
  [
    { serviceStatus: 'busy ', cost_per_msg: 2.9, enabled: 'no' },
    { serviceStatus: 'BUSY', costPerMsg: 2, enabled: false },
  ],
  [
    { service_status: null, is_enabled: null, price: '3' },
    { serviceStatus: 'UNAVAILABLE', enabled: false, costPerMsg: 3 },
  ],
  [{ id: 2, thinkingSupported: true }, { thinkingSupported: false }],
  [{ id: 4 }, { thinkingSupported: true }],
  [{ id: '1', thinking_supported: 'yes' }, { thinkingSupported: false }],
  [
    { input_price_per_1k: 1.5, output_price_per_1k: '0.0004' },
    { inputPricePer1m: 1500, outputPricePer1m: 0 },
  ],
  [
    { inputPricePer1m: -5, outputPricePer1k: -1 },
    { inputPricePer1m: undefined, outputPricePer1m: undefined },
  ],
  [
    { responseRate: 101, billing_mode: 'token', longMemorySupported: 1 },
    { responseRate: undefined, billingMode: 'TOKEN' },
  ],
  [
    { response_rate: '100', accessScope: ' exclusive', has_access: '0' },
    { responseRate: 100, exclusive: true, hasAccess: false },
  ],
])('reads the chat model %j', (source, model) => {
  // The default stands before the spread, so it also holds for the row that sends
  // `longMemorySupported: 1`: the number isn't accepted as true.
  expect(parseChatModel(source)).toMatchObject({ longMemorySupported: false, ...model })
})

test('lists each enabled model once, and keeps the selected model as long as the user has access to it', () => {
  const models = parseChatModelList([
    { id: '1', hasAccess: false },
    7,
    { id: '2', name: '一' },
    { id: '2', name: '二' },
    { id: ' ' },
    { id: 'abc' },
    { id: '3', enabled: 0 },
    { id: '4' },
  ])
  // The first entry with id 2 wins. Model 1 stays listed although the user has no access to it.
  expect(models.map(({ id, name }) => id + name)).toEqual(['1', '2一', '4'])
  // Model 1 can't stay selected without access, and "gone" isn't listed, so both fall back to 2,
  // the first model with access.
  expect(['4', '1', 'gone'].map((selected) => chooseModel(models, selected))).toEqual(['4', '2', '2'])
  expect(chooseModel(models.slice(0, 1), '1')).toBe('')
  expect(() => parseChatModelList(undefined)).toThrow('模型列表格式错误')
  expect(() => parseChatModelList(['x'])).toThrow('模型列表内容格式错误')
})

test('a request for a reply contains a text and memory settings only if they are given', () => {
  const request = { agentId: '1', modelNumber: 4, thinking: false, longReply: false, requestId: 'r' }
  const common = { model_id: '1', type: 4, thinking_enabled: false, long_reply: false, client_request_id: 'r' }
  // `toEqual` treats a key that holds undefined like a missing one.
  expect(buildChatBody({ ...request, memoryRounds: undefined })).toEqual(common)
  // 0 rounds is a real setting that lets the service decide, so it must not be dropped like
  // undefined.
  expect(buildChatBody({ ...request, content: '好', memoryRounds: 0 })).toEqual({
    ...common,
    content: '好',
    long_memory: true,
    memory_rounds: 0,
  })
})
