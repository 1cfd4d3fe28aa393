import { expect, test } from 'vitest'
import { readGiftItem, readGiftSendResult } from './records'

test('a gift costs its price in coins, or its old price in energy if it has none', () => {
  const prices = [{ coinPrice: 0, energyCost: 30 }, { coin_price: '15' }, { coinPrice: 5, energy_cost: 12 }]
  expect(prices.map((gift) => readGiftItem(gift).price)).toEqual([30, 15, 5])
})

test('an answer without the event of the gift is an error', () => {
  expect(() => readGiftSendResult({ already_processed: true })).toThrow('赠礼结果缺少事件数据')
  expect(readGiftSendResult({ event: {}, already_processed: '1' }).alreadyProcessed).toBe(true)
})
