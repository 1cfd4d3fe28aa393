/*
 * Feeds raw objects with mixed spellings and unusable values to the notice parsers, then passes
 * the parsed records on to the validity checks and key functions, so both steps are tested
 * together.
 */
import { expect, test } from 'vitest'
import {
  isShowableAnnouncement,
  isValidProactiveNotice,
  parseAppAnnouncement,
  parseProactiveNotice,
  parseUrgentNotice,
  proactiveNoticeKey,
  urgentNoticeKey,
} from './noticeRecords'

test("an agent's message is read from both spellings, and identified by its text if it has no id", () => {
  // The text "null" counts as a missing name, even with spaces around it, so the default name is
  // used.
  const notice = parseProactiveNotice({ notice_type: 'paused', model_id: 7, agentName: ' null ', body: '在吗' })
  expect(notice).toMatchObject({ noticeType: 'PAUSED', agentId: '7', agentName: '智能体', content: '在吗' })
  expect(isValidProactiveNotice(notice)).toBe(true)
  expect(proactiveNoticeKey(notice)).not.toBe(proactiveNoticeKey({ ...notice, content: '睡了吗' }))
  // Text alone isn't enough: without a notice id or an agent id the notice is invalid.
  expect(isValidProactiveNotice(parseProactiveNotice({ content: '在吗' }))).toBe(false)
})

test('an urgent notice has at most six pictures, all from secure addresses', () => {
  // The first, third and fourth entries are dropped before the list is cut, so eight usable
  // addresses remain and six are kept.
  const images = ['http://a.example/1', ' https://a.example/2 ', 3, null, ...Array(7).fill('https://a.example/x')]
  const notice = parseUrgentNotice({ content: '今晚停服维护', images })
  expect(notice.title).toBe('重要系统通知')
  expect(notice.imageUrls).toHaveLength(6)
  expect(notice.imageUrls[0]).toBe('https://a.example/2')
  expect(urgentNoticeKey({ ...notice, noticeId: '9' })).toBe('9')
  expect(urgentNoticeKey(notice)).toContain('今晚停服维护')
})

test('an announcement is only shown if it is enabled and has all its texts', () => {
  const isShowable = (fields: object) =>
    isShowableAnnouncement(parseAppAnnouncement({ announcementKey: 'a', title: 't', content: 'c', ...fields }))
  expect(isShowable({ enabled: 'true' })).toBe(true)
  expect(isShowable({ enabled: true, title: ' ' })).toBe(false)
  // Only the text "true" enables an announcement, so 1 doesn't.
  expect(isShowable({ enabled: '1' })).toBe(false)
})
