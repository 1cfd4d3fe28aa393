/*
 * Runs the seller's part of the store against a test service that keeps its own state and can
 * refuse requests or lose answers. `visit` builds a shop with scripted dialogs: each test queues
 * what the user would enter, calls the shop's methods, and then checks the toast, the requests and
 * the reloaded home. Most of the effort goes into lost answers, where the service has done the
 * work but the app doesn't know it. The last tests use the product form and `readProfile`
 * directly, without a shop.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { microPurchases } from '#service/shared/phone/microPurchases'
import { microShelf } from '#service/shared/phone/microShelf'
import { asyncHolder } from '@/core/holders'
import { runTestService } from '@/core/testKit'
import { openKeptForm } from '@/shared/keptForm'
import { toastSlot } from '@/ui/feedback/slots'
import { fetchOrder, fetchStoreHome } from '../api'
import { createBusy } from '../busy'
import { defaultCategories } from '../records/category'
import type { MicroOrder } from '../records/order'
import { type MicroProduct, productState, readProduct } from '../records/product'
import { createMyShop, type MyShopDialogs } from './myShop'
import { createProductForm, type ProductDraft, productFields } from './productForm'
import { readProfile } from './ShopProfileSheet'

/**
 * Milliseconds by which the service's clock runs ahead. Raising it lets a review finish without
 * waiting.
 */
let time = 0
const kit = runTestService({ now: () => Date.now() + time })
const told = () => toastSlot.get()?.text
const purse = () => kit.service.state.people.get('20001')?.purse
/**
 * The path must match exactly, so '/products' counts neither image uploads nor changes to a single
 * product.
 */
const asked = (path: string) => kit.service.seen.filter((request) => request.path === `/deziv/micro-store${path}`)
/**
 * Affects the next `times` requests to the path. With `refuse` the service answers with an error;
 * with `loseAnswer` it carries out the request, but the app gets no answer.
 */
const fail = (path: string, times: number, fault: object) =>
  kit.service.faults.add({ path: `/deziv/micro-store${path}`, times, ...fault })
beforeEach(() => {
  // Both outlive a test: a leftover toast could satisfy the next test's check, and a leftover
  // offset would shift its reviews.
  time = 0
  toastSlot.clear()
})

const draft: ProductDraft = {
  name: '手写明信片',
  description: '写给你的一句话',
  deliveryContent: '见字如面。',
  priceCoins: 9,
  stock: null,
  categoryCode: 'GIFT',
  picture: new File(['pixels'], 'card.jpg', { type: 'image/jpeg' }),
  dropsPicture: false,
}

async function visit(dialogs: Partial<MyShopDialogs> = {}, isSeller = true) {
  // Puts the shop into the service's state directly, so that tests about products needn't pay the
  // entry fee. It must happen before the home is loaded below.
  if (isSeller) microShelf(kit.service.state).shops.set('20001', { shopName: '', shopIntro: '', openedAt: '' })
  const home = asyncHolder(fetchStoreHome)
  // By default the user confirms everything and closes every other dialog without a choice. A
  // test's own dialogs come last and so replace these.
  const all = {
    confirm: vi.fn(async () => true),
    showCopperShort: vi.fn(async () => false),
    askProduct: vi.fn(async () => undefined),
    askProfile: vi.fn(async () => undefined),
    showSales: vi.fn(async () => undefined),
    ...dialogs,
  }
  const openOrder = vi.fn(async () => {})
  const page = { alive: true }
  const shop = createMyShop({ page, busy: createBusy(), home, dialogs: all, openOrder })
  await home.refresh()
  // Reads the home at each call, so it also shows what later refreshes have loaded.
  const mine = () => home.state.get().value?.myProducts ?? []
  return { shop, home, mine, dialogs: all, openOrder }
}

test('opening a shop costs copper coins once, also when the answer gets lost', async () => {
  const { shop, home, dialogs } = await visit({}, false)
  await shop.open()
  expect(dialogs.showCopperShort).toHaveBeenCalledWith('入驻需要 500 铜币，当前余额 260')
  // A balance that is too low ends the attempt before the confirmation, and nothing is sent.
  expect([asked('/entry').length, vi.mocked(dialogs.confirm).mock.calls.length]).toEqual([0, 0])
  // 260 + 240 = 500, exactly the fee.
  purse()?.book('copper', 240, '充值')
  // the new balance is loaded without reopening the store
  vi.mocked(dialogs.confirm).mockResolvedValueOnce(false)
  // The user declines this time, which shows that the new balance was noticed without paying yet.
  await shop.open()
  expect(dialogs.confirm).toHaveBeenCalledOnce()
  // the outcome is unknown, and the user tries again
  fail('/entry', 1, { loseAnswer: true })
  // The home can't be loaded either, so the app has no way to find out whether the payment went
  // through.
  fail('/home', 2, { refuse: { code: 500 } })
  await shop.open()
  expect(told()).toBe('没有收到结果，请检查网络')
  await shop.open()
  // The first request had opened the shop. The second attempt finds that out and sends no further
  // one, so the 500 coins are taken once.
  expect(asked('/entry')).toHaveLength(1)
  expect([told(), purse()?.copper]).toEqual(['入驻成功，现在可以发布商品了', 0])
  expect(home.state.get().value?.seller?.status).toBe('ACTIVE')
})

test("when publishing a product fails, the form opens again, and the next attempt doesn't create a second one", async () => {
  // One entry for each opening of the form. Both hold the same File object, which is what allows a
  // single upload.
  const drafts: (ProductDraft | undefined)[] = [draft, draft]
  const { shop, mine } = await visit({ askProduct: async () => drafts.shift() })
  fail('/products', 1, { refuse: { code: 500, message: '审核服务繁忙' } })
  await shop.editProduct()
  expect([told(), mine().map(({ name }) => name)]).toEqual(['商品已提交审核', ['手写明信片']])
  // the picture is uploaded only once
  expect(asked('/products/image')).toHaveLength(1)
  // The picture is sent as the URL from the upload. `picture` and `dropsPicture` themselves never
  // reach the service.
  expect(asked('/products').at(-1)?.body).toEqual({
    name: '手写明信片',
    description: '写给你的一句话',
    deliveryContent: '见字如面。',
    priceCoins: 9,
    stock: null,
    categoryCode: 'GIFT',
    imageUrl: mine()[0]?.imageUrl,
  })

  // Only one draft is queued, so the form can't deliver a second one. The answer is lost but the
  // home still loads, and the new product in it proves the success.
  drafts.push({ ...draft, name: '另一张' })
  fail('/products', 1, { loseAnswer: true })
  await shop.editProduct()
  expect([told(), mine().length]).toEqual(['商品已提交审核', 2])

  // the outcome is unknown, and the user changes the text: the next attempt changes the product that the first one made
  drafts.push({ ...draft, name: '第三张' }, { ...draft, name: '第三张，改过' })
  fail('/products', 1, { loseAnswer: true })
  fail('/home', 2, { refuse: { code: 500 } })
  await shop.editProduct()
  // Three products and not four: the changed text went to the product that the lost request had
  // made. The list is polled because it may be loaded after `editProduct` has ended.
  await vi.waitFor(() => expect(mine().map(({ name }) => name)).toEqual(['第三张，改过', '另一张', '手写明信片']))
})

test('if the answer to a new product is lost, the next attempt changes that product, also after a restart', async () => {
  const lost = { ...draft, name: '没有回音' }
  // The undefined closes the form when it opens again after the failure.
  const drafts: (ProductDraft | undefined)[] = [lost, undefined]
  const first = await visit({ askProduct: async () => drafts.shift() })
  fail('/products', 1, { loseAnswer: true })
  // Without this, the reloaded home would reveal the new product at once and nothing would remain
  // open for the next start.
  fail('/home', 1, { refuse: { code: 500 } })
  await first.shop.editProduct()
  expect(told()).toBe('没有收到结果，请检查网络')

  // like a restart: signing in again clears the app's memory
  await kit.signIn('13800000002')
  await kit.signIn('13800000001')
  drafts.push({ ...lost, name: '有回音了' })
  const next = await visit({ askProduct: async () => drafts.shift() })
  // The lost request did create the product.
  expect(next.mine().map(({ name }) => name)).toEqual(['没有回音'])
  await next.shop.editProduct()
  expect(next.mine().map(({ name }) => name)).toEqual(['有回音了'])
  // Once the open attempt is settled, the next draft must create a product of its own instead of
  // changing the last one again.
  drafts.push({ ...lost, name: '另一个' })
  await next.shop.editProduct()
  expect(next.mine().map(({ name }) => name)).toEqual(['另一个', '有回音了'])
})

test('after lost answers to creating and changing a product, a restarted app still changes the same one', async () => {
  const drafts: (ProductDraft | undefined)[] = [{ ...draft, name: '甲' }, { ...draft, name: '乙' }, undefined]
  const first = await visit({ askProduct: async () => drafts.shift() })
  fail('/products', 1, { loseAnswer: true })
  fail('/home', 1, { refuse: { code: 500 } })
  // The changes lose their answers as well, although the service carries them out: after the
  // restart the product is already called '乙'.
  fail('/products/*', 2, { method: 'PUT', loseAnswer: true })
  await first.shop.editProduct()
  await kit.signIn('13800000002')
  await kit.signIn('13800000001')
  drafts.push({ ...draft, name: '丙' })
  const next = await visit({ askProduct: async () => drafts.shift() })
  expect(next.mine().map(({ name }) => name)).toEqual(['乙'])
  await next.shop.editProduct()
  expect(next.mine().map(({ name }) => name)).toEqual(['丙'])
})

test('the form is empty again once a product turns out to be published after all', async () => {
  const names: string[] = []
  // The form holds its price as text and the draft as a number, so the price is converted below.
  // Picture and stock aren't needed to recognize the restored form.
  const { picture: _, dropsPicture: __, priceCoins, stock: ___, ...texts } = draft
  const { shop, home } = await visit({
    async askProduct({ kept: { state } }) {
      names.push(state.get().name)
      if (names.length > 1) return undefined
      // The scripted dialog skips the real form, so it has to write into the kept fields itself,
      // as typing would.
      state.patch({ ...texts, price: String(priceCoins) })
      return draft
    },
  })
  fail('/products', 1, { loseAnswer: true })
  fail('/home', 1, { refuse: { code: 500 } })
  await shop.editProduct()
  // The second opening follows the failure and still has the text.
  expect(names).toEqual(['', '手写明信片'])
  await home.refresh()
  await shop.editProduct()
  // The refreshed home contains the product, so the kept text is given up and the user learns that
  // the earlier attempt succeeded.
  expect([names.at(-1), told()]).toEqual(['', '上次的商品已提交审核'])
})

test('a product is reviewed, put on sale, taken down, put back and reviewed again after a change', async () => {
  const drafts: ProductDraft[] = [draft]
  const { shop, home, mine } = await visit({ askProduct: async () => drafts.shift() })
  const state = () => mine().map((product) => productState(product).label)
  await shop.editProduct()
  expect(state()).toEqual(['AI审核中'])
  time = 30_000
  await home.refresh()
  expect(state()).toEqual(['在售'])
  const [product] = mine()
  if (!product) throw new Error('no product')
  await shop.delist(product)
  expect([told(), ...state()]).toEqual(['商品已下架', '已下架'])
  await shop.relist(product)
  expect([told(), ...state()]).toEqual(['商品已重新上架', '在售'])

  // No new picture and `dropsPicture` false means that the saved one stays. The request then
  // leaves out `imageUrl`, and the product still has its old picture after the second review.
  drafts.push({ ...draft, picture: undefined, description: '代充' })
  await shop.editProduct(product)
  expect(asked(`/products/${product.id}`).at(-1)?.body).not.toHaveProperty('imageUrl')
  time = 60_000
  await home.refresh()
  expect([...state(), mine()[0]?.imageUrl]).toEqual(['审核未通过', product.imageUrl])
})

test("the seller receives the price and can open the order, but doesn't see the buyer's address", async () => {
  const drafts = [draft]
  const { shop, home, mine, dialogs, openOrder } = await visit({
    askProduct: async () => drafts.shift(),
    showSales: vi.fn(async (sales: readonly MicroOrder[]) => sales[0]),
  })
  await shop.editProduct()
  time = 30_000
  await home.refresh()
  const { state } = kit.service
  // The service's own record is needed here, since the purchase below bypasses the app: the buyer
  // isn't the user who is signed in.
  const goods = microShelf(state).goods.find(({ id }) => id === mine()[0]?.id)
  const buyer = state.people.get('20008')
  if (!goods || !buyer) throw new Error('nothing is sold')
  microPurchases(state, Date.now).buy(buyer, [{ goods, pieces: 2 }], {
    payerType: 'USER',
    payerId: buyer.id,
    recipientType: 'USER',
    recipientId: buyer.id,
    receiverName: '桃子',
    receiverPhone: '13800000008',
    shippingAddress: '槐树巷三号',
  })
  await home.refresh()
  // Two pieces at 9 coins make 18 in the seller's total.
  expect(home.state.get().value).toMatchObject({ wallet: { coinBalance: 1818 }, seller: { totalSalesCoins: 18 } })
  await shop.showSales()
  const order = vi.mocked(dialogs.showSales).mock.calls[0]?.[0][0]
  expect(openOrder).toHaveBeenCalledWith(order)
  // The purchase was made with an address, but the seller's view of the order has an empty one.
  expect(await fetchOrder(order?.id ?? '')).toMatchObject({
    priceCoins: 18,
    buyerName: '桃子汽水',
    shippingAddress: '',
  })
})

async function openForm(product?: MicroProduct) {
  const offer = { product, categories: defaultCategories }
  // The key depends only on the product, so opening the form again for a new product finds what
  // the previous one left behind.
  const kept = await openKeptForm(`micro-store ${product?.id ?? ''}`, productFields(offer))
  const done = vi.fn()
  return { kept, done, form: createProductForm({ ...offer, kept }, done) }
}

test('the product form shows what is wrong, and keeps its content until the user discards it', async () => {
  const { form, kept } = await openForm()
  form.leave('name')
  // not immediately, or the layout would change during the next tap
  expect(form.faults.get()).toEqual({})
  await vi.waitFor(() => expect(form.faults.get()).toEqual({ name: '请填写商品名称' }))
  // The name has 81 characters without its outer spaces, one too many. Price and stock are just
  // outside their ranges, the picture is missing, and the description is valid.
  form.write({ name: ` ${'长'.repeat(81)} `, description: '好', deliveryContent: '好', price: '0', stock: '1000001' })
  form.submit()
  // All faults are shown at their fields, but the toast names only the first.
  expect(told()).toBe('商品名称不能超过 80 字')
  expect(form.faults.get()).toEqual({
    name: '商品名称不能超过 80 字',
    price: '价格必须是大于 0 的整数',
    stock: '库存超出上限',
    picture: '请上传商品图片',
  })
  // These values lie on the limits and pass: 80 characters after trimming, and a price of
  // 1000000000. The empty stock becomes null.
  form.write({ name: ` ${'长'.repeat(80)} `, price: '1000000000', stock: '', picture: draft.picture })
  kept.close()

  const again = await openForm()
  // Nothing is written before this submit, so each value in the draft comes from the kept form.
  again.form.submit()
  expect(again.done).toHaveBeenCalledWith(
    expect.objectContaining({ name: '长'.repeat(80), priceCoins: 1e9, stock: null, picture: draft.picture }),
  )
  // Undoing goes back to the saved fields, which are empty for a new product. Closing then has no
  // changes to keep, so the last opening offers nothing to restore.
  again.kept.restored.undo()
  again.kept.close()
  const last = await openForm()
  expect([last.kept.restored.state.get(), last.form.state.get().name]).toEqual([undefined, ''])
})

test('removing a newly chosen picture brings back the saved one, which can then be removed as well', async () => {
  // 'GONE' isn't among the categories, so the form falls back to 'OTHER'.
  const { form } = await openForm(readProduct({ id: '1', imageUrl: 'old.jpg', categoryCode: 'GONE' }))
  const current = () => form.currentPicture(form.state.get())
  expect([form.state.get().categoryCode, current()]).toEqual(['OTHER', 'old.jpg'])
  form.write({ picture: draft.picture })
  form.removePicture()
  // The saved picture counts again, so there is no fault yet. Only the second removal leaves the
  // product without one.
  expect([current(), form.faults.get().picture]).toEqual(['old.jpg', undefined])
  form.removePicture()
  expect([current(), form.faults.get().picture]).toEqual(['', '请上传商品图片'])
})

test('the name of a shop needs at least two characters', () => {
  expect([readProfile({ shopName: ' 店 ', shopIntro: '' }), told()]).toEqual([undefined, '店铺名称至少需要2个字'])
  // Two emoji are enough for a name, and an intro of one space becomes empty.
  expect(readProfile({ shopName: '🌙🌊 ', shopIntro: ' ' })).toEqual({ shopName: '🌙🌊', shopIntro: '' })
})
