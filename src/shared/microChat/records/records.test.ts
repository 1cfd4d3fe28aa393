/*
 * Checks the readers of this folder together, from raw service records to the labels and lists
 * that users see. Most cases build a message with readMicroChatMessage and pass it on to the
 * helpers for kinds, words and transfers, so a change in the reader can fail tests that seem to be
 * about something else. The last tests cover friends, couples, sparks and groups, mainly the
 * defaults for missing or odd fields. The tests share no state and can run in any order.
 */
import { expect, test } from 'vitest'
import { readFriends, readGroups } from './contacts'
import { isMicroChatFriend } from './friendship'
import { type MicroChatMessage, readMicroChatMessage } from './message'
import { deliveryStatusLabel, isSelectable, isStickerMessage, isTimeLine } from './messageKinds'
import { findMessageList, readMicroChatMessages, settleTransfer } from './messageList'
import { messageSummaryText, messageWords } from './messageWords'
import { readRomanceRelation } from './romance'
import { readChatSpark } from './spark'

/**
 * Cards travel as JSON text inside the content, so the cases encode them the same way.
 */
const record = (fields: object) => JSON.stringify(fields)

// toMatchObject compares only the fields that a row lists, so other fields may change unnoticed.
// Each row is spread after a default id of 1, which is why the first row can replace it with 7 and
// expect the text '7'. The row with NULL makes sure that a user can send this word without it
// being taken for a missing value.
test.each<[object, Partial<MicroChatMessage>]>([
  [
    { id: 7, text: ' 在 ', is_me: 1, status: 'SUCCESS' },
    { id: '7', content: '在', isMine: true, sendStatus: 'SUCCESS' },
  ],
  [
    { content: '嗯', sender_type: 'agent', status: 'x' },
    { isMine: false, messageType: 'TEXT' },
  ],
  [
    { type: 'time_tip', time_text: '昨天' },
    { messageType: 'SYSTEM', timeTip: '昨天', isSystemLike: false },
  ],
  [{ type: 'SYSTEM', timeText: '12:30' }, { timeTip: '12:30' }],
  [
    { messageType: 'STORE_GIFT', content: record({ productName: '花', recipientName: '阿白' }) },
    { content: '你把“花”买给了阿白' },
  ],
  [{ messageType: 'STORE_GIFT', content: '一束花' }, { content: '一束花' }],
  [
    { messageType: 'STORE_PAYMENT_REQUEST', content: record({ productName: '伞' }) },
    { content: '请对方代付“伞”给智能体好友' },
  ],
  [
    { messageType: 'ROMANCE_ACCEPTED', content: record({ title: '邀请', reply: '好' }) },
    { content: '好', romance: { state: 'ACCEPTED', title: '邀请', reply: '好' } },
  ],
  [
    { messageType: 'SPARK_EVENT', content: record({ text: '升温了', eventType: 'level_up', level: '2' }) },
    { content: '升温了', isSystemLike: true, spark: { eventType: 'LEVEL_UP', level: 2 } },
  ],
  [{ messageType: 'CHECK_IN_REQUEST', content: 'playful' }, { content: '撒娇问问' }],
  [
    { content: 'NULL', create_time: '1700000000000' },
    { content: 'NULL', createTime: 1700000000000 },
  ],
])('the message record %j is read as %j', (fields, read) =>
  expect(readMicroChatMessage({ id: 1, ...fields })).toMatchObject(read),
)

test('a sticker message is recognized by its fields, and has a sticker only if it has a picture', () => {
  // The name 开心 comes from the table of built-in stickers, as the record itself has only an id.
  const known = readMicroChatMessage({ stickerId: 'system-cat-happy-v1' })
  expect([known.sticker?.name, messageSummaryText(known)]).toEqual(['开心', '[表情] 开心'])
  // The nested sticker lacks an id and a picture, and both are filled in from the fields of the
  // message around it.
  const halfRead = readMicroChatMessage({ sticker: { name: '?' }, stickerId: 'y', stickerImageUrl: 'https://x/y.png' })
  expect(halfRead.sticker).toMatchObject({ id: 'y', imageUrl: 'https://x/y.png' })
  // An id that isn't built in and has no picture leaves the sticker undefined, yet the message
  // still counts as a sticker because stickerId is set.
  const unknown = readMicroChatMessage({ stickerId: 'x' })
  expect([unknown.sticker, isStickerMessage(unknown)]).toEqual([undefined, true])
  expect(readMicroChatMessage({ text: '开心', emojiKey: 'happy' }).stickerKey).toBe('happy')
})

test('the time of a message is shown above its text, not instead of it', () => {
  // The three records have the same time_tip and differ in what else they carry. The first repeats
  // the time as its text, which makes it a mere time line. The picture has no text either, but its
  // type isn't one of those that can be a time line.
  const [tip, spoken, picture] = [{ text: '12:30' }, { text: '早' }, { type: 'IMAGE' }].map((fields) =>
    readMicroChatMessage({ ...fields, time_tip: '12:30' }),
  ) as [MicroChatMessage, MicroChatMessage, MicroChatMessage]
  expect([tip, spoken, picture].map(isTimeLine)).toEqual([true, false, false])
  expect([tip, spoken, picture].map(messageWords)).toEqual(['12:30', '早', '[图片]'])
  expect([tip, spoken].map(isSelectable)).toEqual([false, true])
})

test('a gift is copied as text and shared as a record', () => {
  const gift = readMicroChatMessage({ messageType: 'STORE_GIFT', content: record({ productName: '花' }) })
  // The two functions differ on purpose: messageWords returns the readable content, and
  // messageSummaryText the JSON from which a card can be drawn.
  expect([messageWords(gift), messageSummaryText(gift)]).toEqual(['你把“花”买给了对方', record({ productName: '花' })])
  expect(messageWords(readMicroChatMessage({ messageType: 'IMAGE' }))).toBe('[图片]')
})

test('the list of messages is found in any field, and messages without a time come first', () => {
  // The number 7 is dropped because it isn't an object. The messages x and y have no time and sort
  // as 0, and the stable sort keeps them in the order in which they came.
  const lines = [{ id: 'b', time: 2 }, { id: 'x' }, 7, { id: 'a', time: 1 }, { id: 'y' }]
  // The empty result must not end the search, and the list inside data is itself JSON text. The
  // items field would be a wrong match, as its only entry isn't a record.
  const answer = { result: {}, data: { list: record(lines) }, items: [1] }
  expect(readMicroChatMessages(answer).map(({ id }) => id)).toEqual(['x', 'y', 'a', 'b'])
  // Broken JSON and values of other types give an empty list and don't throw.
  expect([undefined, '', '{', 5, {}].map((odd) => findMessageList(odd).length)).toEqual([0, 0, 0, 0, 0])
})

test('coins that an agent sends back change the state of their transfer', () => {
  // Neither message has a time, so sorting keeps the given order and the destructuring gets the
  // card first.
  const [card, reply] = readMicroChatMessages([
    { id: 1, messageType: 'TRANSFER', transferId: 't', amount: '6', isMe: true },
    { id: 2, messageType: 'TRANSFER_RETURNED', transferId: 't' },
  ]) as [MicroChatMessage, MicroChatMessage]
  // The two are matched by the transfer id t, not by the message id.
  expect(settleTransfer([card], reply)[0]?.transfer?.status).toBe('RETURNED')
  expect([messageSummaryText(card), messageSummaryText(reply)]).toEqual(['[转账] ¥6.00', '[转账] 已退还'])
})

test('a message has a label for its delivery state, and only real messages can be selected', () => {
  // A status outside the table, such as 已存, is shown trimmed as it came. RECALLED is in the table
  // with an empty label, so it shows nothing instead of its own name.
  const labelOf = (status: string, isMe = true) => deliveryStatusLabel(readMicroChatMessage({ status, isMe }))
  expect(
    ['success', ' delivered ', 'RECALLED', ' 已存 ', '发送中', 'blocked_by_agent'].map((one) => labelOf(one)),
  ).toEqual(['已读', '已送达', '', '已存', '发送中', '已被对方拉黑'])
  expect(labelOf('SUCCESS', false)).toBe('')
  // The same failure reads differently for a picture, since the user has to choose it again.
  const picture = readMicroChatMessage({ messageType: 'IMAGE', status: 'FAILED', isMe: true })
  expect([labelOf('FAILED'), deliveryStatusLabel(picture)]).toEqual(['发送失败', '发送失败，请重新选择图片'])
  const kinds = ['TEXT', 'POKE', 'TIP', 'TIME'].map((messageType) => readMicroChatMessage({ messageType }))
  expect(kinds.map(isSelectable)).toEqual([true, true, false, false])
})

// The friend flag and an audit status of 1 are both needed, and either may be a number or a text.
// Being the owner makes up for a status of 0.
test.each([
  [{ is_friend: false, audit_status: 1 }, false],
  [{ isFriend: '1', audit_status: '1' }, true],
  [{ is_friend: true, audit_status: 0 }, false],
  [{ is_friend: true, audit_status: 0, is_owner: true }, true],
  [{ audit_status: 1 }, false],
])('%j is a friend: %s', (fields, isFriend) => expect(isMicroChatFriend(fields)).toBe(isFriend))

test('missing and invalid fields of a couple and of a spark get defaults', () => {
  // A share of 1.7 is cut to 1, and a cap that isn't a number becomes 0 while its kind stays in
  // the record.
  expect(readRomanceRelation({ level_progress: 1.7, dailyCaps: { 聊天: '9', 信件: 'x' } })).toMatchObject({
    status: 'NONE',
    level: 1,
    levelProgress: 1,
    dailyCaps: { 聊天: 9, 信件: 0 },
  })
  expect(readChatSpark({ spark_days: 5, active: 'YES' })).toMatchObject({
    streakDays: 5,
    friendDays: 1,
    active: true,
    progressDenominator: 3,
  })
})

test('a friend has the first name that is not empty, and a group lists its members', () => {
  // A blank remark and the text 'null' don't count as names, so the nickname is used. The second
  // entry has no id and is left out.
  const friends = {
    data: {},
    friends: [{ model_id: 7, remark: ' ', model_name: 'null', nickname: '阿白' }, { name: '?' }],
  }
  expect(readFriends(friends)).toMatchObject([{ agentId: '7', name: '阿白', isReachable: false }])
  const members = [...'一二三四五'].map((name) => ({ name }))
  // A notice wins over the number of members. Five members are counted, but only the first four
  // are named, and a group without any details gets a general subtitle.
  const subtitles = [{ members }, { member_count: '3' }, { memberCount: 3, notice: '早睡' }, {}]
  expect(readGroups(subtitles.map((group) => ({ id: 1, ...group }))).map(({ subtitle }) => subtitle)).toEqual([
    '5 位智能体 · 一、二、三、四',
    '3 位智能体',
    '早睡',
    '智能体群聊',
  ])
})
