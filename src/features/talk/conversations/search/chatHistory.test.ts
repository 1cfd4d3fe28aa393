/*
 * Tests the path from raw service rows to entries, search results, excerpts and the exported file.
 * Most tests plant an answer for a path in the test service and then call the real history
 * sources. The search test uses a hand-made page and source instead, so that it can decide when
 * each request ends. Toasts and the file mock are shared between the tests and therefore reset
 * before each one.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { runTestService } from '@/core/testKit'
import { shareTextFile } from '@/platform/textFile'
import { snackSlot, toastSlot } from '@/ui/feedback/slots'
import { exportChatRecords } from '../export/exportChatRecords'
import { agentChatHistory, microChatHistory } from './chatHistory'
import { createChatSearch } from './chatSearch'
import { markedExcerpt } from './markedText'

vi.mock('@/platform/textFile')
const app = runTestService()
beforeEach(() => {
  vi.mocked(shareTextFile).mockReset()
  toastSlot.clear()
})

/**
 * A planted refusal with code 200 acts as a successful reply with this data. The returned function
 * takes the answer away again, which one test below needs to plant a different one for the same
 * path.
 */
const answer = (path: string, data: unknown) => app.service.faults.add({ path, refuse: { code: 200, data } })

// Five rows give three entries: the lone image has no text left after conversion, and `'x'` is not
// an object. A time that can't be read, such as `昨天`, becomes undefined and doesn't cost the
// message its place.
test('the words of both kinds of chats, without what has none', async () => {
  answer('/message/export', [
    { id: 1, role: 'user', content: '在吗', created_at: 1_700_000_000_000 },
    { id: 2, role: 'realSay', content: '<p>在</p><p>想你</p>', createdAt: '2024-05-01 12:30:00' },
    { id: 3, role: 'giftsay', content: '给你', created_at: '昨天' },
    { id: 4, role: 'assistant', content: '<img>' },
    'x',
  ])
  const entries = await agentChatHistory('7', '沈砚').loadAllEntries()
  expect(entries).toMatchObject([
    { id: '1', speaker: '我', aiGenerated: false, time: new Date(1_700_000_000_000) },
    { speaker: '沈砚（真心话）', text: '在\n想你', aiGenerated: true, time: new Date(2024, 4, 1, 12, 30) },
    { speaker: '我（送礼）', aiGenerated: false, time: undefined },
  ])
  answer('/deziv/chat/search', [
    { id: 1, is_me: 1, content: '在' },
    { id: 2, messageType: 'voice', content: '在' },
    { id: 3, messageType: 'RED_PACKET' },
  ])
  expect(await microChatHistory('7', '阿白').searchEntries('在')).toMatchObject([
    { speaker: '我', text: '在', aiGenerated: false, special: false },
    { speaker: '阿白', text: '[语音] 在', aiGenerated: true, special: false },
    { text: '[RED_PACKET]', aiGenerated: false, special: true },
  ])
  // An answer that is not a list counts as no context and doesn't throw.
  answer('/deziv/chat/search/context', { x: 1 })
  expect(await microChatHistory('7', '阿白').loadEntryContext('1')).toEqual([])
})

test('a whole chat with a friend of the messenger is exported', async () => {
  const friend = microChatHistory('10001', '沈砚')
  const entries = await friend.loadAllEntries()
  expect(entries[0]).toMatchObject({ speaker: '沈砚', text: expect.stringContaining('520') })
  expect(entries.slice(-4)).toMatchObject([
    { speaker: '我', text: '下班了，今天好晚。', aiGenerated: false },
    { speaker: '沈砚', text: '店里给你留了灯。', aiGenerated: true },
    {},
    {},
  ])
  expect(await friend.searchEntries('留了灯')).toHaveLength(1)
})

test('the file marks each line of an AI', async () => {
  answer('/message/export', [
    { role: 'user', content: '在吗', created_at: '2026-01-05 09:07' },
    { role: 'assistant', content: '在\n一直在', created_at: '2026-01-05 09:08' },
    { role: 'assistant', content: '没有时间' },
  ])
  await exportChatRecords(agentChatHistory('7', 'a/b c'))
  const [file, words] = vi.mocked(shareTextFile).mock.calls[0] ?? []
  expect([file?.name.slice(0, 10), words]).toEqual(['聊天记录_a_b_c', '与「a/b c」的聊天记录（3 条）'])
  // The third line is left out of the comparison. The AI mark stands in front of a message once,
  // so the second line of its text, `一直在`, follows without it. A message without a time has no gap
  // where the time would be.
  const lines = (await file?.text())?.split('\n') ?? []
  expect([lines[0], lines[1], lines[3], ...lines.slice(4)]).toEqual([
    '本文件中标注为 AI 的内容由人工智能生成',
    '与「a/b c」的聊天记录',
    '共 3 条',
    '',
    '2026-01-05 09:07 我：在吗',
    '【AI生成】2026-01-05 09:08 a/b c：在',
    '一直在',
    '【AI生成】a/b c：没有时间',
    '',
  ])
  expect(snackSlot.get()).toBeUndefined()
})

test('the next user is not handed the chat of the last one', async () => {
  // The delay keeps the export waiting while another user signs in. Its late answer must then lead
  // to neither a file nor a message.
  app.service.faults.add({ path: '/message/export', delay: 200 })
  const exporting = exportChatRecords(agentChatHistory('10001', '沈砚'))
  await app.signIn('13800000002')
  await exporting
  expect(vi.mocked(shareTextFile)).not.toHaveBeenCalled()
  expect([snackSlot.get(), toastSlot.get()]).toEqual([undefined, undefined])
})

test('an export tells why there is no file', async () => {
  const repair = answer('/message/export', [])
  await exportChatRecords(agentChatHistory('7', ' '))
  expect(toastSlot.get()?.text).toBe('还没有聊天记录')
  // Without this, the empty answer would still be in place when the refusal is planted.
  repair()
  app.service.faults.add({ path: '/message/export', refuse: { code: 500, message: '导出太频繁' } })
  // Three exports run in this test, but the service sees two requests, so two exports started at
  // the same time must share one.
  await Promise.all([exportChatRecords(agentChatHistory('7', '')), exportChatRecords(agentChatHistory('7', ''))])
  expect([toastSlot.get()?.text, app.service.seen.length]).toEqual(['导出太频繁', 2])
})

test('only the newest search counts, also when an older one fails late', async () => {
  let newest = 0
  // Mimics the page's turn-taking: each call of `latest` takes a new number, and the check it
  // returns is true until the next call.
  const page = {
    latest: () => {
      const mine = ++newest
      return () => mine === newest
    },
    onClose: () => () => {},
  }
  const asked: { keyword: string; answer: (hit?: string) => void }[] = []
  const source = {
    ...agentChatHistory('7', '沈砚'),
    // Leaves each search pending until the test calls its `answer`, with a hit to resolve it or
    // without one to reject it. This lets the test finish requests in the wrong order.
    searchEntries: (keyword: string) =>
      new Promise<never[]>((resolve, reject) => {
        asked.push({ keyword, answer: (hit) => (hit ? resolve([hit as never]) : reject(new Error('late'))) })
      }),
  }
  const search = createChatSearch(page, source)
  vi.useFakeTimers()
  for (const text of ['雨', '雨天', ' 雨天的 ']) search.type(text)
  // Typing three times restarts one timer, so nothing is asked after 399 ms, and one millisecond
  // later a single search starts with the last text, trimmed.
  vi.advanceTimersByTime(399)
  expect(asked).toHaveLength(0)
  vi.advanceTimersByTime(1)
  vi.useRealTimers()
  const second = search.search()
  expect(asked.map(({ keyword }) => keyword)).toEqual(['雨天的', '雨天的'])
  asked[1]?.answer('一句')
  await second
  asked[0]?.answer()
  // Lets the handlers of the late rejection run before the state is read. Otherwise the check
  // would pass even if that error overwrote the newer results.
  await new Promise((resolve) => setTimeout(resolve))
  expect(search.state.get()).toMatchObject({
    results: ['一句'],
    lastQuery: '雨天的',
    errorText: undefined,
    searching: false,
  })
  const third = search.search()
  // Clearing has to outdate the running search too, so its answer `晚了` must not bring results
  // back.
  await search.clear()
  asked[2]?.answer('晚了')
  await third
  expect(search.state.get()).toMatchObject({ results: [], lastQuery: '', text: '' })
})

test('an excerpt shows the first hit and marks all', () => {
  const excerpt = (text: string, query: string) =>
    markedExcerpt(text, query)
      .map((piece) => (piece.isHit ? `[${piece.text}]` : piece.text))
      .join('')
  // Thirty characters are exactly the allowed lead, so the first text stays whole. One more
  // character in front is cut off and replaced by an ellipsis. The third text has 200 characters
  // and keeps 160, of which the hit is one.
  const before = '零'.repeat(30)
  expect(excerpt(`${before}雨下雨`, '雨')).toBe(`${before}[雨]下[雨]`)
  expect(excerpt(`甲${before}雨`, '雨')).toBe(`…${before}[雨]`)
  expect(excerpt(`雨${'零'.repeat(199)}`, '雨')).toBe(`[雨]${'零'.repeat(159)}…`)
  expect(excerpt('雨', '')).toBe('雨')
})
