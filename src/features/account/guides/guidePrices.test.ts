/*
 * Checks that the price holder shares a running load, and that a source which fails doesn't take
 * the others with it. The faults are set for single paths, so the remaining sources answer as
 * usual.
 */
import { expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { fallbackPricing } from '@/shared/pricing'
import { createGuidePrices } from './guidePrices'

const kit = runTestService()
/**
 * Uses the fault mechanism to replace the data of one answer: with code 200 it isn't a failure.
 */
const answer = (path: string, data: unknown) => kit.service.faults.add({ path, times: 1, refuse: { code: 200, data } })

test('the prices of all sources are loaded once, even if they are requested twice at the same time', async () => {
  const prices = createGuidePrices()
  await Promise.all([prices.load(), prices.load()])
  expect(kit.service.seen.filter(({ path }) => path === '/ai/pricing')).toHaveLength(1)
  const { models, products, partlyFailed, loading } = prices.state.get()
  expect([models.length > 0, products.length > 0, partlyFailed, loading]).toEqual([true, true, false, false])
})

test('if one source of prices fails, the others are still shown', async () => {
  const prices = createGuidePrices()
  kit.service.faults.add({ path: '/ai/pricing', times: 1, refuse: { code: 500 } })
  // Two of the four are dropped: the one with a blank title and the one out of service. 12.9 is
  // cut to 12, and "-1" becomes the minimum of 1. Prices per million tokens are shown per
  // thousand, so 900 becomes 0.9.
  answer('/model/getAiList', [
    { title: ' ', price: 3 },
    { title: '停用的', price: 1, serviceStatus: 'UNAVAILABLE' },
    { title: '甲', price: 12.9 },
    { title: '乙', price: '-1', billingMode: 'TOKEN', inputPricePer1m: 900, outputPricePer1m: 3600 },
  ])
  answer('/store/products', [{ id: 'nameless' }])
  await prices.load()
  expect(prices.state.get()).toMatchObject({
    pricing: fallbackPricing,
    models: [{ price: 12 }, { price: 1, tokenPrices: '输入 0.9 · 输出 3.6 能量/千 token' }],
    products: [],
    partlyFailed: true,
  })
  // Everything arrives this time, so there are products to keep when their source fails in the
  // next load.
  await prices.load()
  kit.service.faults.add({ path: '/store/products', refuse: { code: 500 } })
  await prices.load()
  expect(prices.state.get().products.length).toBeGreaterThan(0)
})
