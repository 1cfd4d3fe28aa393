/*
 * Checks the record readers with incomplete and untidy input, then the rules built on their
 * results. Most cases pass a raw object through a reader first, so defaults, old field names and
 * predicates are tested together. The expected values therefore document what a missing or
 * malformed field turns into.
 */
import { expect, test } from 'vitest'
import { checkoutBody, readCheckoutOptions } from './checkout'
import { filledSections, readStoreHome } from './home'
import { canPayNow, isDeliveredOrder, isWaitingOrder, logisticsLabel, readOrder } from './order'
import { galleryPictures, isLowStock, isSelectable, readProduct, refusalOf, remainingStock } from './product'
import { shopAgeText } from './shop'

test('reads the new and old field names of a product', () => {
  // The null in priceCoins makes the reader go on to price_coins, while the empty sellerName
  // counts as sent and keeps the default away.
  const product = readProduct({
    id: 7,
    priceCoins: null,
    price_coins: '30',
    sellerName: '',
    name: ' 灯 ',
    stock: 3.9,
    rating: '4.26',
    tags: 'a, b,,c,d,e,f',
    mine: ' TRUE ',
    imageUrl: ' x.jpg ',
    images: ['x.jpg', ' ', 'y.jpg'],
  })
  expect(product).toMatchObject({ id: '7', priceCoins: 30, sellerName: '', name: ' 灯 ', stock: 3, rating: 4.26 })
  // The tags text has six entries after the blank one is dropped, and the limit of five for
  // written tags cuts off "f".
  expect(product).toMatchObject({ tags: ['a', 'b', 'c', 'd', 'e'], mine: true, cartQuantity: 1, categoryCode: 'OTHER' })
  // The main picture comes first and isn't repeated, although it's also in images. The blank entry
  // disappears.
  expect(galleryPictures(product)).toEqual(['x.jpg', 'y.jpg'])
  expect(readProduct({ id: 'micro-system-star-gift-20260724' }).imageUrl).toContain('star-wish-gift-box')
  expect(() => readProduct({ name: 'nobody could open it' })).toThrow()
})

// Each row holds the fields, the remaining stock, whether it's low, and the refusal. An unreadable
// stock such as "x" means unlimited. Five left is still low and six isn't; 12 sold out of 10 gives
// 0 instead of -2.
test.each([
  [{}, undefined, false, undefined],
  [{ stock: 'x', soldCount: 9 }, undefined, false, undefined],
  [{ stock: 10, soldCount: 5 }, 5, true, undefined],
  [{ stock: 10, soldCount: 4 }, 6, false, undefined],
  [{ stock: 10, soldCount: 12 }, 0, false, '商品已售罄'],
  [{ status: 'active' }, undefined, false, undefined],
  [{ status: 'OFFLINE' }, undefined, false, '商品已下架'],
])('reads the remaining stock and the availability of the product %j', (fields, left, isLow, refusal) => {
  const product = readProduct({ id: 1, ...fields })
  expect([remainingStock(product), isLowStock(product), refusalOf(product)]).toEqual([left, isLow, refusal])
  // isSelectable and refusalOf must agree: a product can be selected exactly when there's no
  // reason to refuse it.
  expect(isSelectable(product)).toBe(!refusal)
})

test('the buyer is the default payer and recipient of an order, and a paid order counts as delivered', () => {
  expect(readOrder({ id: 1, buyerName: '小舟' })).toMatchObject({ payerName: '小舟', recipientName: '小舟' })
  expect(readOrder({ id: 1, buyer_name: '小舟' })).toMatchObject({ buyerName: '小舟', payerName: '我' })
  // Returns waiting, delivered, payable and label in this order, which the arrays below follow.
  const judge = (fields: object) => {
    const order = readOrder({ id: 1, ...fields })
    return [isWaitingOrder(order), isDeliveredOrder(order), canPayNow(order), logisticsLabel(order)]
  }
  // Without fields the status becomes SUCCESS, so the order counts as paid and delivered.
  expect(judge({})).toEqual([false, true, false, '已完成'])
  expect(judge({ status: 'pending_payment' })).toEqual([true, false, true, '已完成'])
  expect(judge({ status: 'PENDING_PAYMENT', logisticsStatus: 'PAYMENT_REQUESTED' })).toEqual([
    true,
    false,
    false,
    '等待好友决定',
  ])
  expect(judge({ logisticsStatus: 'IN_TRANSIT' })).toEqual([false, true, false, '运输中'])
})

test('reads a store with missing fields, and leaves out empty categories', () => {
  // The seller is no object and becomes undefined. The first section has no products and is
  // filtered out; the second loses the entry 2 and gets the default category.
  const home = readStoreHome({ seller: 'none', category_sections: [{ category: 1 }, { products: [{ id: 1 }, 2] }] })
  expect(home).toMatchObject({ wallet: { coinBalance: 0 }, seller: undefined, entryFeeCopperCoins: 500 })
  expect(filledSections(home)).toMatchObject([
    { category: { code: 'OTHER', name: '其他好物' }, products: [{ id: '1' }] },
  ])
})

test('the request for a purchase contains all its fields', () => {
  const { self, energyPerAgentReply } = readCheckoutOptions({ self: { id: 1, display_name: '我' } })
  const request = { payer: self, recipient: self, receiverName: 'a', receiverPhone: '1', shippingAddress: 'b' }
  // Compares the keys as a list, so their order matters as well as their presence.
  expect([
    energyPerAgentReply,
    Object.keys(checkoutBody({ ...request, buyerNote: '', paymentMessage: '' }, 'x')),
  ]).toEqual([
    2,
    'requestId checkoutVersion payerType payerId recipientType recipientId receiverName receiverPhone shippingAddress buyerNote paymentMessage'.split(
      ' ',
    ),
  ])
})

test('formats the age of a shop in days, months or years', () => {
  const day = 86_400_000
  // The ages sit around the limits: 29 days are still days and 30 are a month, while 364 days give
  // floor(364 / 30) = 12 months because years start at 365.
  const ages = [-1, 0.4, 29, 30, 59, 364, 400].map((days) => shopAgeText(new Date(0), days * day))
  expect(ages).toEqual(['今天', '今天', '29 天', '1 个月', '1 个月', '12 个月', '1 年'])
})
