/*
 * Tests how system notices are parsed, how their times are written and how a list remembers what
 * was read. The first two use plain objects and a fixed `now`, without the service. The last test
 * loads a real list from the test service and mixes marking with reloads, since a reload replaces
 * the items with answers in which they may still be unread.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { runTestService } from '@/core/testKit'
import { daySeparatorText, noticeDetailTime, noticeTimeText } from './noticeTimes'
import { parseAgentReviewRef, parseSystemNotice } from './systemNotice'
import { countUnread, createSystemNoticeList } from './systemNotices'

const running = runTestService()

beforeEach(() => void vi.spyOn(console, 'debug').mockImplementation(() => {}))

test('a system notice is read from both spellings of its fields', () => {
  // The list comes as JSON in a text. The first address is dropped, the other eight are trimmed,
  // and six of them are kept.
  const images = JSON.stringify(['http://a.example/0', ...Array(8).fill(' https://a.example/x ')])
  expect(parseSystemNotice({ id: 7, title: ' ', content: ' 你好 ', images, is_read: 'TRUE' })).toMatchObject({
    id: '7',
    kind: 'textImage',
    title: '系统通知',
    content: '你好',
    imageUrls: Array(6).fill('https://a.example/x'),
    hasRead: true,
  })
  // A text that isn't JSON gives no pictures, but the type alone still makes this a notice with an
  // image. In strict reading, "yes" doesn't count as true.
  const plain = parseSystemNotice({
    type: 'image',
    images: 'none',
    has_read: 'yes',
    create_time: '2026-03-05T09:05:00',
  })
  expect(plain).toMatchObject({ id: '', kind: 'textImage', imageUrls: [], hasRead: false })
  expect(noticeDetailTime(plain.createTime)).toBe('2026年3月5日 09:05')
})

// The id is everything after the second colon, so it may contain more of them. A kind other than 2
// becomes 1, and a blank or missing id gives no reference.
test.each([
  ['agent_review:2:a:b', { agentKind: 2, agentId: 'a:b', isCheck: false }],
  ['agent_content_review:x: 10001 ', { agentKind: 1, agentId: '10001', isCheck: true }],
  ['agent_review:1: ', undefined],
  ['agent_review:1', undefined],
  ['text', undefined],
])('reads the agent review that the notice type "%s" refers to', (type, review) =>
  expect(parseAgentReviewRef(type)).toEqual(review),
)

test('an agent has only passed its review if the title of the notice says so', () => {
  // The second title has a character between the two words that are searched for as one piece, so
  // it doesn't match.
  const titles = ['智能体审核通过', '智能体审核未通过', '智能体内容检查结果']
  expect(titles.map((title) => parseSystemNotice({ title }).hasPassed)).toEqual([true, false, false])
})

test('only the notice about a rejected report refers to the reported agent', () => {
  const reportedBy = (type: string) => parseSystemNotice({ type }).reportedAgentId
  expect(reportedBy('content_report_result:REJECT: 10004 ')).toBe('10004')
  expect(reportedBy('content_report_result:REJECT:')).toBeUndefined()
  expect(reportedBy('content_report_result:ACCEPT:10004')).toBeUndefined()
})

test('separators count calendar days, and notices of the last day show their age in hours', () => {
  // Months start at 0, so this is 5 March at 08:00.
  const now = new Date(2026, 2, 5, 8)
  const texts = (...time: [number, number, number, number?, number?]) => {
    const date = new Date(...time)
    return [daySeparatorText(date, now), noticeTimeText(date, now)]
  }
  expect(texts(2026, 2, 5, 8, 1)).toEqual(['今天', '刚刚'])
  // Ten hours ago but on the day before, so the separator and the age differ. At exactly 24 hours,
  // in the next line, the age gives way to a date.
  expect(texts(2026, 2, 4, 22)).toEqual(['昨天', '10小时前'])
  expect(texts(2026, 2, 4, 8)).toEqual(['昨天', '3/4 08:00'])
  // February 2026 has 28 days, so the 27th is six days ago and the 26th is seven, which is where
  // dates begin.
  expect(texts(2026, 1, 27, 9, 5)[0]).toBe('6天前')
  expect(texts(2026, 1, 26, 9, 5)).toEqual(['2月26日', '2/26 09:05'])
  expect(texts(2025, 11, 31)[0]).toBe('2025年12月31日')
})

test('a notice that was read stays read, even if an older answer arrives later', async () => {
  const list = createSystemNoticeList()
  await list.refresh()
  expect(countUnread(list.state.get().items)).toBe(2)
  const [first] = list.state.get().items
  if (!first) throw new Error('no notices')
  // The service never learns that this notice was read, so the reload below answers with it
  // unread. Only the ids kept by the list can correct that.
  running.service.faults.add({ path: '/notice/readOne', refuse: { code: 500 } })
  list.markNoticeRead(first)
  expect(countUnread(list.state.get().items)).toBe(1)
  await list.refresh()
  expect(countUnread(list.state.get().items)).toBe(1)
  // Started before the marking and awaited after it. The list compares the answer with the read
  // ids once it has arrived, so ids added meanwhile still count.
  const refresh = list.refresh()
  list.markAllLoadedRead()
  await refresh
  expect(countUnread(list.state.get().items)).toBe(0)
})
