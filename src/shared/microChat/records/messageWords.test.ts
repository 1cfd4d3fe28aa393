/*
 * Pins the wording that stands for a message in two settings. The first table calls
 * lastMessagePreview directly with a type and a content, so it tests the rules for conversation
 * lists alone. The second sends raw fields through readMicroChatMessage first, so its rows also
 * depend on how the reader accepts spellings such as message_type and transfer_amount.
 */
import { expect, test } from 'vitest'
import { readMicroChatMessage } from './message'
import { lastMessagePreview, microChatMessageText } from './messageWords'

// ' image ' is found only because the type is trimmed and upper-cased. A TEXT holding {"a":1}
// stays as typed, while one with both agentName and reply counts as an old romance card and shows
// its reply.
test.each([
  [' image ', 'x', '[图片]'],
  ['TEXT', ' 早\n   安 ', '早 安'],
  ['TEXT', '{"a":1}', '{"a":1}'],
  ['TEXT', '{"agentName":"沈砚","reply":" 好  啊 "}', '好 啊'],
  ['ROMANCE_ENDED', '再见', '[恋爱关系已解除]'],
  ['ROMANCE_INVITE', '{"reply":""}', '[恋爱邀请]'],
  ['ROMANCE_RESULT', '{"state":" rejected "}', '[恋爱邀请未接受]'],
  ['APP_LOCK', '{"appName":"短视频"}', '想锁「短视频」，没锁上'],
  ['CARD', '{"package":"a.clips"}', '[消息]'],
  ['REMINDER', '{"kind":"event","title":"开会","time":"2020-02-03 15:00"}', '[日程] 2月3日 15:00 开会'],
  ['SPARK_EVENT', '{"title":"火花升级"}', '火花升级'],
  ['SYSTEM', '{不是卡片', '{不是卡片'],
])('the preview of a message of type %s with the content %j is %j', (type, content, preview) =>
  expect(lastMessagePreview(type, content)).toBe(preview),
)

// The voice row expects a trailing space, because the label is joined to an empty content.
test.each([
  [{ content: '在' }, '在'],
  [{ messageType: 'voice' }, '[语音] '],
  [{ message_type: 'STICKER', sticker: { id: 'a', name: '抱抱', imageUrl: '/a.png' } }, '[表情：抱抱]'],
  [{ messageType: 'STICKER', stickerId: 'system-cat-happy-v1' }, '[表情：开心]'],
  [{ messageType: 'STICKER', sticker: 'x' }, '[表情]'],
  [{ messageType: 'IMAGE', image: { caption: '海' } }, '[图片] 海'],
  [{ messageType: 'TRANSFER', transfer_amount: 66, transferRemark: '谢谢' }, '[转账] 66 谢谢'],
  [{ messageType: 'TRANSFER', amount: 66 }, '[转账] 66'],
  [{ messageType: 'TRANSFER_ACCEPTED' }, '[转账] 已收款'],
  [{ messageType: 'STORE_GIFT', content: '{"productName":"围巾","buyerNote":"别冻着"}' }, '[礼物] 围巾 “别冻着”'],
  [
    { messageType: 'REMINDER', content: '{"kind":"alarm","title":"起床","time":"2027-01-02 07:00:00","note":"别赖"}' },
    '[闹钟] 2027-01-02 07:00 起床 别赖',
  ],
  [{ messageType: 'REMINDER', content: '记得吃饭' }, '记得吃饭'],
  [{ messageType: 'ROMANCE_REJECTED', content: '{"state":"REJECTED"}' }, '[恋爱邀请未接受]'],
  [{ messageType: 'APP_UNLOCK', content: '{"package":"a.clips","appName":"短视频"}' }, '「短视频」的锁解开了'],
  [{ messageType: 'POKE' }, '[戳一戳]'],
  [{ messageType: 'SYSTEM' }, '[SYSTEM]'],
])('the message %j is shown as "%s" in archives, exports and searches', (fields, text) =>
  expect(microChatMessageText(readMicroChatMessage(fields))).toBe(text),
)
