import { expect, test, vi } from 'vitest'
import { runTestService } from '@/core/testKit'
import { fetchStoreHome } from '../api'
import { createProductDetail } from './productDetail'

runTestService()

test('the chosen quantity is reduced to the remaining stock once that is loaded', async () => {
  const found = (await fetchStoreHome()).products.find(({ name }) => name === '草莓云朵蛋糕')
  if (!found) throw new Error('no cake')
  const close = vi.fn()
  const detail = createProductDetail(found.id, { ...found, stock: undefined }, close)
  detail.setQuantity(50)
  await vi.waitFor(() => expect(detail.state.get().product?.stock).toBe(found.stock))
  detail.choose('buyNow')
  expect(close.mock.calls).toMatchObject([[{ action: 'buyNow', quantity: 4 }]])
})
