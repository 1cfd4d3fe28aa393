/*
 * Tests the cart against a simulated service, whose stored cart can be read and changed directly.
 * Most tests fill that stored cart, load it, act through the cart's methods and then compare three
 * things: the local holders, the stored quantities and the toast. Faults added to the service
 * delay, refuse or lose single answers, which brings about the races that the cart has to survive.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { microShelf } from '#service/shared/phone/microShelf'
import { runTestService } from '@/core/testKit'
import { toastSlot } from '@/ui/feedback/slots'
import { createBusy } from '../busy'
import { readProduct } from '../records/product'
import { createCart } from './cart'

const kit = runTestService()
const CART = '/deziv/micro-store/cart'
const told = () => toastSlot.get()?.text
/**
 * A function, like `stored`, so that each call reads what the service holds at that moment.
 */
const shelf = () => microShelf(kit.service.state)
const stored = () => shelf().cartOf('20001')
beforeEach(() => toastSlot.clear())

/** A loaded cart with the first `count` products of the service. */
async function fill(count: number) {
  // Writes to the service's state without a request, so the requests counted later come only from
  // the cart under test.
  for (const { id } of shelf().goods.slice(0, count)) stored().set(id, 1)
  const busy = createBusy()
  const cart = createCart(busy)
  await cart.lines.refresh()
  // Looks the line up anew on each call, because edits replace the product objects; one kept from
  // before would show an old quantity.
  const line = (place: number) => {
    const product = cart.lines.state.get().items[place]
    if (!product) throw new Error(`no line ${place}`)
    return product
  }
  return { busy, cart, line }
}

test('at most 20 products can be selected at once', async () => {
  const [sample] = shelf().goods
  if (sample) for (let id = 0; id < 25; id++) shelf().goods.unshift({ ...sample, id: `x${id}` })
  const { cart, line } = await fill(25)
  cart.toggleAll()
  expect([cart.ticked.get().size, told()]).toEqual([20, '单次最多结算 20 件商品'])
  toastSlot.clear()
  cart.toggle(line(20))
  expect([cart.ticked.get().size, told()]).toEqual([20, '单次最多结算 20 件商品'])
  cart.toggle(line(0))
  cart.toggle(line(20))
  expect(cart.ticked.get().has(line(20).id)).toBe(true)
  cart.toggleAll()
  cart.toggleAll()
  expect(cart.ticked.get().size).toBe(0)
})

test('a product that is taken down stays selected until the cart is loaded again', async () => {
  const { cart, line } = await fill(2)
  cart.toggleAll()
  const [first, , third] = shelf().goods
  if (first) first.status = 'OFFLINE'
  // Adding replaces the lines with the service's answer, which already says OFFLINE, but only
  // `refresh` and `ensure` check the ticks.
  await cart.add(readProduct({ id: third?.id, name: third?.name }), 1)
  expect([cart.ticked.get().size, line(0).status, told()]).toEqual([2, 'OFFLINE', '已加入购物车'])
  await cart.lines.refresh()
  expect(cart.chosen().products).toEqual([line(1)])
  cart.toggle(line(0))
  expect(cart.ticked.get().size).toBe(1)
})

test('adding a product increases its quantity in the cart, up to the remaining stock', async () => {
  const [, cake] = shelf().goods.filter(({ stock }) => stock)
  // Leaves 4 pieces, with 1 in the cart. Adding 2 makes 3; of the next 3 only 1 fits, which makes
  // 4; then nothing can be added.
  const product = readProduct({ ...cake, soldCount: (cake?.stock ?? 0) - 4 })
  stored().set(product.id, 1)
  // the cart hasn't been loaded yet
  const cart = createCart(createBusy())
  await cart.add(product, 2)
  expect([told(), stored().get(product.id)]).toEqual(['已加入购物车 · 2 件', 3])
  await cart.add(product, 3)
  expect([told(), stored().get(product.id)]).toEqual(['已加入购物车 · 1 件', 4])
  await cart.add(product, 1)
  expect([told(), stored().get(product.id)]).toEqual(['购物车里已有 4 件，不能再多了', 4])
})

test('no more pieces are bought than are left, and a failed change of the quantity is reported', async () => {
  const { cart, line } = await fill(2)
  const [goods] = shelf().goods
  if (!goods) throw new Error('nothing to sell')
  stored().set(goods.id, 5)
  Object.assign(goods, { stock: goods.soldCount + 3 })
  await cart.lines.refresh()
  cart.toggle(line(0))
  expect([...cart.chosen().pieces.values()]).toEqual([3])
  // The empty message makes the toast fall back to the cart's own words.
  kit.service.faults.add({ path: CART, method: 'POST', times: 1, refuse: { code: 400, message: '' } })
  cart.setPieces(line(0), 2)
  await vi.waitFor(() => expect(told()).toBe('数量调整失败'))
})

test('changes of a quantity are sent one at a time, and the latest one counts', async () => {
  const { cart, line } = await fill(2)
  kit.service.faults.add({ path: CART, method: 'POST', times: 1, delay: 100 })
  for (const pieces of [2, 3, 4]) cart.setPieces(line(0), pieces)
  // Nothing is ticked, so `chosen` adds no entries and the array holds just the pending 4.
  expect([...cart.chosen().pieces, cart.changing.get().get(line(0).id)]).toEqual([4])
  await vi.waitFor(() => expect(cart.changing.get().size).toBe(0))
  const sent = kit.service.seen.filter(({ path, method }) => path === CART && method === 'POST')
  // The 2 is on its way when 3 and 4 are chosen. Once it is answered, only the newest quantity is
  // read, so 3 is never sent.
  expect(sent.map(({ body }) => (body as { quantity: number }).quantity)).toEqual([2, 4])
  expect([line(0).cartQuantity, stored().get(line(0).id)]).toEqual([4, 4])

  // after a refusal, the quantity is that of the service again
  kit.service.faults.add({ path: CART, method: 'POST', times: 1, refuse: { code: 400, message: '库存不足' } })
  cart.setPieces(line(0), 5)
  await vi.waitFor(() => expect(told()).toBe('库存不足'))
  expect([line(0).cartQuantity, cart.changing.get().size]).toEqual([4, 0])

  // a quantity that is still being sent is already used for the purchase
  cart.setPieces(line(0), 1)
  cart.toggle(line(0))
  expect([...cart.chosen().pieces.values()]).toEqual([1])
  await cart.finishChanges()
})

test('a change of quantity that is still being sent does not bring a removed product back', async () => {
  const { cart, line } = await fill(1)
  kit.service.faults.add({ path: CART, method: 'POST', times: 1, delay: 100 })
  for (const pieces of [2, 3]) cart.setPieces(line(0), pieces)
  // The removal drops the pending 3 and waits for the delayed 2 before it deletes the line.
  // Deleting first would let the 2 put the product back.
  await cart.remove(line(0))
  await cart.finishChanges()
  expect([cart.lines.state.get().items, stored().size, told()]).toEqual([[], 0, undefined])
})

test('a double tap removes only one product from the cart, even if the answer is lost', async () => {
  const { cart, line } = await fill(3)
  cart.toggleAll()
  const { id } = line(0)
  kit.service.faults.add({ path: `${CART}/*`, times: 1, loseAnswer: true })
  // Both calls start before the list changes, so they name different products. The second is
  // ignored while the first runs; otherwise only one product would remain.
  await Promise.all([cart.remove(line(0)), cart.remove(line(1))])
  expect([cart.lines.state.get().items.length, cart.ticked.get().has(id), stored().size]).toEqual([2, false, 2])
})
