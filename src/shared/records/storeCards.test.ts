/*
 * Checks how gifts and payment requests become one line of text, and how their content is read
 * when it is a record, a bare name or broken.
 */
import { expect, test } from 'vitest'
import { parseStoreCardPayload, storeMessageText } from './storeCards'

// The type is matched regardless of case and outer spaces. Null and "null" count as missing, and
// an unknown payment status reads as undecided.
test.each([
  [' store_gift ', '{"productName":null,"recipientName":"null"}', '[礼物] 一份礼物'],
  ['STORE_GIFT', '{"productName":"花","recipientName":"阿白"}', '[礼物] 花 · 送给 阿白'],
  ['STORE_GIFT', '一束  花', '一束 花'],
  ['STORE_PAYMENT_REQUEST', '{"productName":"伞","paymentStatus":"paid"}', '[代付] 伞 · 已代付'],
  ['STORE_PAYMENT_REQUEST', '{"recipientName":"阿白","paymentStatus":"?"}', '[代付] 一份商品 · 送给 阿白 · 等待决定'],
  ['TEXT', '{"productName":"花"}', '{"productName":"花"}'],
])('the message of type "%s" with the content %j is shown as %j', (messageType, content, text) =>
  expect(storeMessageText({ messageType, content })).toBe(text),
)

test('a store card is read from a record or from a plain product name', () => {
  expect(parseStoreCardPayload(' 花 ', false)).toMatchObject({
    productName: '花',
    paymentStatus: 'WAITING',
    amount: undefined,
  })
  // Content that starts with a brace but can't be parsed isn't taken for a product name.
  expect(['{}', '{"productName":"坏'].map((content) => parseStoreCardPayload(content, true).productName)).toEqual([
    '一份商品',
    '一份商品',
  ])
  // Fractions are cut off, so 12.7 gives 12, while "12a" isn't a whole number and gives no amount.
  expect(['12', 12.7, '12a'].map((amount) => parseStoreCardPayload(JSON.stringify({ amount }), true).amount)).toEqual([
    12,
    12,
    undefined,
  ])
})
