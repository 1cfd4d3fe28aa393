/*
 * Checks how the service's records become rows of the list, and how these are filtered, joined
 * with drafts, sorted, searched and dated. Most cases start from raw records with varying key
 * names and go through the real readers, so they also cover the order in which keys are tried.
 */
import { expect, test } from 'vitest'
import type { JsonObject } from '@/core/json'
import {
  attachDrafts,
  type ConversationEntry,
  conversationAge,
  matchesSearch,
  previewOf,
  readChats,
  readConversationEntry,
  readDrafts,
  readGroups,
  sortConversations,
} from './conversationEntry'

/**
 * Lets an agent's row pass the filter of `readChats`; groups pass without it.
 */
const FRIEND = { is_friend: true, audit_status: 1 }

// A blank remark gives way to the name, and an unread count that isn't a number to the badge. A
// null `is_group` is skipped, but "2" is an answer and means no. 10:00 without a zone is China's
// time, so 02:00 UTC.
test.each<[JsonObject, Partial<ConversationEntry>]>([
  [
    { remark_name: '  ', name: '沈砚', unread: '7' },
    { name: '沈砚', unreadCount: 7, lastMessageType: 'TEXT' },
  ],
  [
    { unread: '很多', badge: 3 },
    { name: '未命名会话', unreadCount: 3 },
  ],
  [
    { is_group: 'YES', romance_status: 'ACTIVE' },
    { isGroup: true, isCouple: false, spark: undefined },
  ],
  [{ is_group: null, isGroup: 1 }, { isGroup: true }],
  [
    { is_group: '2', romanceStatus: 'active' },
    { isGroup: false, isCouple: true },
  ],
  [{ last_time: '2024-05-01 10:00:00' }, { activeAt: Date.UTC(2024, 4, 1, 2) }],
  [{ last_time: Date.UTC(2024, 4, 1) }, { activeAt: Date.UTC(2024, 4, 1), lastTime: '2024-05-01T00:00:00.000Z' }],
])('reads the conversation %j', (fields, expected) => expect(readConversationEntry(fields)).toMatchObject(expected))

test('lists only groups and agents who are friends, at any depth of the answer', () => {
  // Row 3 isn't approved but belongs to the user, which is enough. The text "x" isn't a record and
  // is dropped.
  const rows = [
    { ...FRIEND, id: 1 },
    { is_friend: false, audit_status: 1, id: 2 },
    { isFriend: '1', audit_status: 0, is_owner: true, id: 3 },
    { is_group: 1, id: 4 },
    'x',
  ]
  // The first answer below has an empty list beside a filled one, and the search has to go on to
  // the filled one.
  const read = (answer: unknown) => readChats(answer).map(({ conversationId }) => conversationId)
  expect(read({ data: { list: [] }, rows })).toEqual(['1', '3', '4'])
  expect(read({ data: { list: rows } })).toEqual(['1', '3', '4'])
  expect(read(null)).toEqual([])
  expect(readGroups([{ id: 9, name: '三缺一' }, {}])).toMatchObject([{ isGroup: true, targetId: '9' }])
})

test('a draft is shown in place of the last message of its conversation, and can be searched', () => {
  // An agent and a group share the id 7, so the draft must be matched by type as well. The blank
  // draft must not replace "早", and the mail isn't a chat's draft.
  const drafts = readDrafts([
    { draftType: 'group', targetId: '7', content: '今晚\n  打牌吗' },
    { draftType: 'CHAT', targetId: '8', content: '  ' },
    { draftType: 'MAIL', targetId: '7', content: '信' },
  ])
  const entries = [
    ...readChats([7, 8].map((id) => ({ ...FRIEND, model_id: id, content: '早' }))),
    ...readGroups([{ id: 7 }]),
  ]
  // In the searches below, "未命名" is in the group's default name and "打牌" in its draft. Without the
  // space they are one word, which occurs nowhere.
  const [chat, other, group] = attachDrafts(entries, drafts)
  expect([chat, other, group].map((entry) => entry && previewOf(entry))).toEqual(['早', '早', '今晚 打牌吗'])
  expect(['未命名 打牌', '未命名打牌', ''].map((query) => group && matchesSearch(group, query))).toEqual([
    true,
    false,
    true,
  ])
})

test('sorts pinned conversations first, then by the newest message or draft', () => {
  const row = (id: string, hour: number, more = {}) => ({
    ...FRIEND,
    id,
    model_id: id,
    last_time: `2024-05-01 ${hour}:00`,
    ...more,
  })
  const rows = readChats([row('old', 10), row('begun', 11), row('new', 12), row('pinned', 10, { is_pinned: 1 })])
  // The draft of 13:00 lifts "begun", whose last message is from 11:00, above "new" from 12:00.
  const draft = { draftType: 'CHAT', targetId: 'begun', content: '在', updatedAt: '2024-05-01 13:00' }
  const sorted = sortConversations(attachDrafts(rows, readDrafts([draft])))
  expect(sorted.map(({ targetId }) => targetId)).toEqual(['pinned', 'begun', 'new', 'old'])
})

// Days are counted by the calendar: 20:00 on April 29 is only 38 hours ago, but two dates back.
// The current time is built from local parts, so the first case needs a test run in a zone eight
// hours ahead of UTC.
test.each([
  ['2024-05-01 10:00:00', '1分钟前'],
  ['2024-04-30 04:00:00', '昨天'],
  ['2024-04-29 20:00:00', '2天前'],
  ['2024-04-21 10:00:00', '04/21'],
  ['2024-05-02 10:00:00', '刚刚'],
  ['很久以前', '很久以前'],
  ['', ''],
])('shows the time "%s" as "%s"', (time, age) =>
  expect(conversationAge(time, new Date(2024, 4, 1, 10, 1, 30))).toBe(age),
)
