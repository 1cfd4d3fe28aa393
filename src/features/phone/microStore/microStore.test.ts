/*
 * Drives the whole store against a test service and checks what the user ends up with: coins paid,
 * toast, dialogs, cart and orders. A test usually adds faults that refuse, delay or lose answers,
 * opens the store with `visit`, whose dialogs answer by themselves, and then buys something.
 * Faults are used up after `times` matching requests, so their number decides which attempt gets
 * through. The clock offset and the toast are shared by all tests and reset before each one. A
 * second `visit` within a test stands for a later visit, with a new store but the same service and
 * outbox.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { microShelf } from '#service/shared/phone/microShelf'
import { runTestService } from '@/core/testKit'
import { microWallet } from '@/shared/microWallet'
import { toastSlot } from '@/ui/feedback/slots'
import { createProduct, enterStore, fetchCheckoutOptions, fetchOrders } from './api'
import type { CheckoutOffer, PaymentOffer } from './checkout/checkout'
import { createMicroStore, type StoreDialogs } from './microStore'
import type { MicroCheckoutRequest, MicroParty } from './records/checkout'

/**
 * Milliseconds by which the service's clock is ahead of the real one. The service reads it on
 * every call, so raising it lets reviews or a friend's payment finish without waiting.
 */
let time = 0
const kit = runTestService({ now: () => Date.now() + time })
/**
 * Looked up on each call, so that it always reflects the current state of the service.
 */
const purse = () => kit.service.state.people.get('20001')?.purse
/**
 * Changes of the coin balance, newest first: paying 20, then 56, then 36 gives [-36, -56, -20].
 * Coins that a test takes or books itself are listed too.
 */
const paid = () => (purse()?.ledger('virtual') ?? []).map(({ change }) => change)
const told = () => toastSlot.get()?.text
const asked = (path: string) => kit.service.seen.filter((request) => request.path.endsWith(path))
/**
 * Matches the direct purchase of whichever product. Buying several pieces goes through the cart's
 * checkout path instead, so a fault on this path doesn't touch it.
 */
const PURCHASE = '/deziv/micro-store/products/*'

// A toast left by the previous test could otherwise satisfy an expectation about `told()`.
beforeEach(() => {
  time = 0
  toastSlot.clear()
})

/**
 * A complete form in which the user buys for themselves. `change` is spread last, so a test only
 * names what differs, and passing undefined leaves the defaults.
 */
const fillIn = (self: MicroParty, change: Partial<MicroCheckoutRequest> = {}): MicroCheckoutRequest => ({
  payer: self,
  recipient: self,
  receiverName: '晚风',
  receiverPhone: '13800000001',
  shippingAddress: '海棠路七号三楼',
  buyerNote: '',
  paymentMessage: '',
  ...change,
})

/**
 * Opens the store as a user would, with dialogs that answer at once. By default the checkout form
 * is filled in the first time and cancelled when it opens again with `filled`, so a failed payment
 * ends instead of being retried forever.
 */
async function visit(dialogs: Partial<StoreDialogs> = {}) {
  const page = { alive: true }
  const all = {
    askCheckout: vi.fn(async ({ options, filled }: CheckoutOffer) => (filled ? undefined : fillIn(options.self))),
    askPayment: vi.fn(async ({ options }: PaymentOffer) => ({ payer: options.self, paymentMessage: '' })),
    showOrder: vi.fn(async () => false),
    peekAt: vi.fn(async () => undefined),
    showCoinsShort: vi.fn(async () => false),
    confirm: vi.fn(async () => true),
    showCopperShort: vi.fn(async () => false),
    askProduct: vi.fn(async () => undefined),
    askProfile: vi.fn(async () => undefined),
    showSales: vi.fn(async () => undefined),
    showEnergyShort: vi.fn(async () => undefined),
    openChat: vi.fn(async () => undefined),
    ...dialogs,
  }
  const store = createMicroStore(page, all)
  // `find` needs the loaded products. A failed load doesn't throw here, it only leaves the home
  // value undefined.
  await store.home.ensure()
  const find = (name: string) => {
    const found = store.home.state.get().value?.products.find((product) => product.name === name)
    if (!found) throw new Error(`no ${name}`)
    return found
  }
  // `page` is returned so that a test can set `alive` to false, which stands for leaving the
  // store.
  return { page, store, dialogs: all, find }
}

test('a double tap buys a product once, opens its order and updates the balance', async () => {
  const { store, dialogs, find } = await visit()
  // Both calls start before either has finished, like two quick taps.
  await Promise.all([store.buyNow(find('姜茶一壶')), store.buyNow(find('姜茶一壶'))])
  expect([paid(), told()]).toEqual([[-12], '购买成功，礼物已送达'])
  expect(dialogs.showOrder).toHaveBeenCalledTimes(1)
  expect(dialogs.showOrder).toHaveBeenCalledWith(
    expect.objectContaining({ productName: '姜茶一壶', status: 'SUCCESS' }),
  )
  // The wallet is reloaded separately from the purchase, so the new balance may arrive a little
  // later: 1800 - 12 = 1788.
  await vi.waitFor(() => expect(store.home.state.get().value?.wallet.coinBalance).toBe(1788))
  // buying the same again is a new purchase
  await store.buyNow(find('姜茶一壶'))
  expect(paid()).toEqual([-12, -12])
  // the address is saved only once
  expect(asked('/addresses').filter(({ method }) => method === 'POST')).toHaveLength(1)
})

test('a purchase whose answers get lost is found among the orders, and paid once', async () => {
  const { store, find } = await visit()
  await store.orders.list.refresh()
  // Two lost answers also cover a resend, so only the list of orders can tell that the purchase
  // went through.
  kit.service.faults.add({ path: PURCHASE, times: 2, loseAnswer: true })
  await store.buyNow(find('姜茶一壶'))
  expect([paid(), told()]).toEqual([[-12], '购买成功，礼物已送达'])
})

test('when the outcome is unknown, the form opens again as filled in, and confirming it pays only once', async () => {
  kit.service.faults.add({ path: PURCHASE, times: 2, loseAnswer: true })
  // The first look at the orders fails as well. That leaves the outcome open, and the form has to
  // come back.
  kit.service.faults.add({ path: '/deziv/micro-store/orders', times: 1, refuse: { code: 500 } })
  // Returning `filled` unchanged gives the same purchase key, so the payment is sent again with
  // its old id and the service charges 12 only once.
  const askCheckout = vi.fn(async ({ options, filled }: CheckoutOffer) => filled ?? fillIn(options.self))
  const { store, find } = await visit({ askCheckout })
  await store.buyNow(find('姜茶一壶'))
  expect(askCheckout.mock.calls.map(([{ filled }]) => filled?.shippingAddress)).toEqual([undefined, '海棠路七号三楼'])
  expect([paid(), told()]).toEqual([[-12], '购买成功，礼物已送达'])
})

test('when the outcome is unknown, trying again with another payer does not buy the product twice', async () => {
  kit.service.faults.add({ path: PURCHASE, times: 2, loseAnswer: true })
  kit.service.faults.add({ path: '/deziv/micro-store/orders', times: 1, refuse: { code: 500 } })
  const { store, dialogs, find } = await visit({
    // The first time the user pays, the second time a friend is to pay. The payer is part of the
    // key, so this is no repeat, and the earlier order must be looked up before anything is sent.
    askCheckout: async ({ options: { self, friends }, filled }) =>
      fillIn(self, filled && { payer: friends[0], paymentMessage: '帮我买一下呗' }),
  })
  await store.buyNow(find('姜茶一壶'))
  expect([paid(), told()]).toEqual([[-12], '上次的「姜茶一壶」已经买下，这次没有再付款'])
  expect(dialogs.openChat).not.toHaveBeenCalled()
})

test('a purchase with an unknown outcome is reported at the next visit, and can then be repeated', async () => {
  kit.service.faults.add({ path: PURCHASE, times: 2, loseAnswer: true })
  kit.service.faults.add({ path: '/deziv/micro-store/orders', times: 2, refuse: { code: 500 } })
  const first = await visit()
  await first.store.buyNow(first.find('姜茶一壶'))
  expect([paid(), told()]).toEqual([[-12], '没有收到结果，请检查网络'])
  const next = await visit()
  // Finding the order settles the lost payment. Without this, the identical purchase below would
  // count as a repeat and not be charged a second time.
  await next.store.orders.clearUp()
  expect(told()).toBe('上次的「姜茶一壶」已经买下，可在“已购买”中查看')
  await next.store.buyNow(next.find('姜茶一壶'))
  expect(paid()).toEqual([-12, -12])
})

test('a refused purchase is not mistaken for a later one of the same product', async () => {
  kit.service.faults.add({ path: PURCHASE, times: 1, refuse: { code: 40204, message: '虚拟币不足' } })
  // The form of the refused attempt opens again as filled in, because forms are kept by product
  // and not by quantity. The default dialog would cancel it.
  const { store, find } = await visit({ askCheckout: async ({ options }) => fillIn(options.self) })
  await store.buyNow(find('姜茶一壶'))
  await store.buyNow(find('姜茶一壶'), 2)
  // Loading the orders would report the refused attempt as bought if it were matched with the new
  // order, and that toast would replace the expected one.
  await store.orders.list.refresh()
  expect([paid(), told()]).toEqual([[-24], '2 件商品购买成功，均已送达'])
})

test('a purchase that never reached the service is not mistaken for a later one of the same product', async () => {
  // The service answers 502 without carrying out the purchase, so nothing is paid, but the client
  // can't know that.
  kit.service.faults.add({ path: PURCHASE, times: 2, refuse: { code: 502, status: 502 } })
  kit.service.faults.add({ path: '/deziv/micro-store/orders', times: 1, refuse: { code: 500 } })
  const first = await visit()
  await first.store.buyNow(first.find('姜茶一壶'))
  expect([paid(), told()]).toEqual([[], '没有收到结果，请检查网络'])
  // by then the lost request can no longer arrive
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 10_000 })
  // Two pieces make another key than one piece, so this is a new purchase. The old entry has to be
  // settled first, or the order for 24 coins would be taken for its result.
  const next = await visit({ askCheckout: async ({ options }) => fillIn(options.self) })
  await next.store.buyNow(next.find('姜茶一壶'), 2)
  await next.store.orders.list.refresh()
  // Restored before the expectation, so that a failure there doesn't leave the following tests
  // with a fake date.
  vi.useRealTimers()
  expect([paid(), told()]).toEqual([[-24], '2 件商品购买成功，均已送达'])
})

test('when a seller raises the price while the form is open, the buyer sees the new price before paying', async () => {
  // This is the service's own object, so changing it below changes the price that the service
  // charges.
  const tea = microShelf(kit.service.state).goods.find(({ name }) => name === '姜茶一壶')
  // Records the price shown at each opening and, when the form has been filled in before, the
  // toast the user sees with it.
  const seen: unknown[] = []
  const { store, find } = await visit({
    async askCheckout({ options, products, filled }) {
      seen.push([products[0]?.priceCoins, filled && told()])
      // after a refusal the form opens again, without end if the service refuses every time
      if (seen.length > 6) return
      // the service reviews each change, and has just approved this one
      if (tea && !filled)
        Object.assign(tea, { priceCoins: tea.priceCoins + 8, status: 'PENDING_REVIEW', reviewedAt: Date.now() })
      // Confirms the reopened form, now at the new price. Each purchase therefore opens the form
      // twice, and the price rises by 8 only the first time.
      return filled ?? fillIn(options.self)
    },
  })
  await store.buyNow(find('姜茶一壶'))
  await store.buyNow(find('姜茶一壶'), 2)
  await store.cart.add(find('姜茶一壶'), 1)
  // Ticks the one line in the cart, so that the third purchase takes the way through the cart.
  store.cart.toggleAll()
  await store.checkoutTicked()
  expect(seen).toEqual([
    [12, undefined],
    [20, '价格变了，现在共 20 虚拟币'],
    [20, undefined],
    [28, '价格变了，现在共 56 虚拟币'],
    [28, undefined],
    [36, '价格变了，现在共 36 虚拟币'],
  ])
  // Newest first: 36 for one piece from the cart, 2 × 28 = 56, and 20 for the first.
  expect(paid()).toEqual([-36, -56, -20])
  // the orders still say what was paid
  expect((await fetchOrders()).slice(0, 3).map(({ priceCoins }) => priceCoins)).toEqual([36, 56, 20])
})

test('the own shop shows that a review has ended while another tab was open', async () => {
  purse()?.book('copper', 500, '充值')
  await enterStore()
  await createProduct({
    name: '明信片',
    description: '手写',
    deliveryContent: '见字如面',
    priceCoins: 9,
    stock: null,
    categoryCode: 'GIFT',
    imageUrl: '/pictures/card.png',
  })
  const { store } = await visit()
  // Reads the store's own state and not the service, so it changes only when the store has loaded
  // again.
  const status = () => store.home.state.get().value?.myProducts[0]?.status
  expect(status()).toBe('PENDING_REVIEW')
  // One minute is enough for the review to end on the service. The store still shows the old
  // status until the tab is selected.
  time = 60_000
  store.selectTab('shop')
  await vi.waitFor(() => expect(status()).toBe('ACTIVE'))
})

test('a user who has left the store is told why a purchase failed', async () => {
  const { page, store, dialogs, find } = await visit()
  // The delay keeps the request under way long enough for the user to leave before the refusal
  // arrives.
  kit.service.faults.add({ path: PURCHASE, times: 1, refuse: { code: 400, message: '库存不足' }, delay: 50 })
  const buying = store.buyNow(find('姜茶一壶'))
  // Waits until the request has really been sent. Leaving earlier would test an abandoned form
  // instead of a running payment.
  await vi.waitFor(() => expect(asked('/purchase')).toHaveLength(1))
  page.alive = false
  await buying
  // The toast names the product, since the user no longer sees what it refers to, and the form is
  // not opened a second time.
  expect([told(), vi.mocked(dialogs.askCheckout).mock.calls.length]).toEqual(['「姜茶一壶」没有买成：库存不足', 1])
})

test('the balance is updated when the user leaves the store during a payment', async () => {
  const { page, store, find } = await visit()
  // Taken from the shared wallet, which other pages show too, because the store's own page is gone
  // by the end.
  const before = microWallet.state.get().value?.coinBalance ?? 0
  kit.service.faults.add({ path: PURCHASE, times: 1, delay: 50 })
  const buying = store.buyNow(find('姜茶一壶'))
  await vi.waitFor(() => expect(asked('/purchase')).toHaveLength(1))
  page.alive = false
  await buying
  await vi.waitFor(() => expect(microWallet.state.get().value?.coinBalance).toBe(before - 12))
})

test('with too few coins a notice appears, and the form opens again as filled in once there are enough', async () => {
  const { store, dialogs, find } = await visit()
  // Leaves 1800 - 1795 = 5 coins, so 12 - 5 = 7 are missing for the tea.
  purse()?.pay('virtual', 1795, '转账')
  await store.buyNow(find('姜茶一壶'))
  expect(dialogs.showCoinsShort).toHaveBeenCalledWith('还差 7 虚拟币')
  expect(dialogs.askCheckout).toHaveBeenCalledTimes(1)
  await vi.waitFor(() => expect(store.home.state.get().value?.wallet.coinBalance).toBe(5))
  // once there are enough coins, the form opens as it was filled in
  purse()?.book('virtual', 100, '收到转账')
  await store.buyNow(find('姜茶一壶'))
  // Skips the first call and takes the second, which must carry the new balance of 5 + 100 and the
  // address typed before.
  const [, second] = vi.mocked(dialogs.askCheckout).mock.calls
  expect(second?.[0]).toMatchObject({ balance: 105, filled: { shippingAddress: '海棠路七号三楼' } })
})

test('several pieces are bought through the cart, and stay there when the payment is refused', async () => {
  const { store, find } = await visit()
  await store.buyNow(find('姜茶一壶'), 3)
  // Three pieces make three orders, so the store switches to the list of orders.
  expect([paid(), told(), store.tab.get()]).toEqual([[-36], '3 件商品购买成功，均已送达', 'orders'])

  kit.service.faults.add({ path: '/deziv/micro-store/cart/checkout', times: 1, refuse: { code: 400, message: '不行' } })
  await store.buyNow(find('巷口热汤面'), 2)
  // After a refusal the store shows the cart instead, where the two pieces are still waiting.
  expect([told(), store.tab.get()]).toEqual(['不行', 'cart'])
  expect(store.cart.lines.state.get().items).toMatchObject([{ name: '巷口热汤面', cartQuantity: 2 }])
})

test('buying several pieces directly leaves the quantity in the cart as it was', async () => {
  const { store, find } = await visit()
  const tea = find('姜茶一壶')
  const lying = () => store.cart.countPieces(tea.id)
  // With 5 already there, the direct purchase of 2 must neither use these up nor add to them when
  // it is refused.
  await store.cart.add(tea, 5)
  kit.service.faults.add({ path: '/deziv/micro-store/cart/checkout', times: 1, refuse: { code: 400, message: '不行' } })
  await store.buyNow(tea, 2)
  expect([paid(), await lying()]).toEqual([[], 5])
  const noodles = find('巷口热汤面')
  await store.cart.add(noodles, 1)
  await store.buyNow(noodles, 2)
  // The noodles cost 2 × 18 = 36. The one that was in the cart before is back afterwards, and the
  // tea is untouched.
  expect([paid(), await store.cart.countPieces(noodles.id), await lying()]).toEqual([[-36], 1, 5])
})

test('several pieces whose payment is repeated after lost answers do not stay in the cart', async () => {
  const { store, find } = await visit({ askCheckout: async ({ options, filled }) => filled ?? fillIn(options.self) })
  kit.service.faults.add({ path: '/deziv/micro-store/cart/checkout', times: 2, loseAnswer: true })
  kit.service.faults.add({ path: '/deziv/micro-store/orders', times: 1, refuse: { code: 500 } })
  await store.buyNow(find('姜茶一壶'), 3)
  // Reloads the cart from the service, so that pieces left behind there can't be hidden by an
  // outdated list.
  await store.cart.lines.refresh()
  expect([paid(), store.cart.lines.state.get().items]).toEqual([[-36], []])
})

test('a friend is asked in the chat to pay, and the order shows when they have paid', async () => {
  const { friends } = await fetchCheckoutOptions()
  const payer = friends[0] as MicroParty
  // Takes all the user's coins, which shows that a request to a friend doesn't depend on the own
  // balance.
  purse()?.pay('virtual', 1800, '转账')
  const { store, dialogs, find } = await visit({
    askCheckout: async ({ options }) => fillIn(options.self, { payer, paymentMessage: '帮我买一下呗' }),
  })
  await store.buyNow(find('姜茶一壶'))
  expect([told(), vi.mocked(dialogs.openChat).mock.calls]).toEqual([
    `代付请求已发送给 ${payer.displayName}`,
    [[payer.id]],
  ])
  const chat = kit.service.state.phone.friendOf('20001', payer.id)
  expect(chat.messages.slice(-2)).toMatchObject([{ text: '帮我买一下呗' }, { card: { paymentStatus: 'WAITING' } }])
  // Asks the service on each call, so the same expression shows the order before and after the
  // friend has paid.
  const newest = async () => (await fetchOrders())[0]
  expect(await newest()).toMatchObject({ status: 'PENDING_PAYMENT', logisticsStatus: 'PAYMENT_REQUESTED' })
  // Five seconds later on the service's clock, the friend has paid.
  time = 5000
  expect(await newest()).toMatchObject({ status: 'SUCCESS', payerName: payer.displayName })
  expect(store.busy.get()).toBe(false)
  // opening an order also updates its card in the list
  const [card] = store.orders.list.state.get().items
  if (card) await store.checkout.openOrder(card)
  // `card` still holds the object from before, which shows that the list got a new entry and the
  // old one was not changed in place.
  expect([card, store.orders.list.state.get().items[0]]).toMatchObject([
    { status: 'PENDING_PAYMENT' },
    { status: 'SUCCESS' },
  ])
})

test('an unpaid order is paid once, and then shows as paid in the list of orders', async () => {
  // Answers yes only for an unpaid order. Once it is paid, the dialog just closes, and no further
  // payment is started.
  const { store } = await visit({ showOrder: vi.fn(async ({ status }) => status === 'PENDING_PAYMENT') })
  const open = (await fetchOrders()).find(({ status }) => status === 'PENDING_PAYMENT')
  if (!open) throw new Error('nothing is open')
  await Promise.all([store.checkout.openOrder(open), store.checkout.openOrder(open)])
  expect([paid(), told()]).toEqual([[-420], '付款成功，礼物已送达'])
  await vi.waitFor(() => expect(store.orders.list.state.get().items[0]?.status).toBe('SUCCESS'))
})

test('buying a product before the store has loaded loads it first, or shows why that fails', async () => {
  const path = '/deziv/micro-store/home'
  kit.service.faults.add({ path, times: 1, refuse: { code: 500, message: '商店打烊了' } })
  const { store } = await visit()
  expect(store.home.state.get().value).toBeUndefined()
  // The first fault is used up, so this second store loads and provides a product, while the first
  // store remains empty.
  const product = (await (await visit()).store.home.state.get().value)?.products[0]
  if (!product) throw new Error('no product')
  // Makes the first store fail again when the purchase tries to load it. The gift afterwards finds
  // no fault left and goes through.
  kit.service.faults.add({ path, times: 1, refuse: { code: 500, message: '商店打烊了' } })
  await store.perform({ action: 'buyNow', product, quantity: 1 })
  expect([told(), paid()]).toEqual(['商店打烊了', []])
  await store.perform({ action: 'giftToAgent', product, quantity: 1 })
  expect(paid()).toEqual([-99])
})

test('a refused direct purchase and its repetition at the next visit leave the cart as it was', async () => {
  const { store, find } = await visit()
  const tea = find('姜茶一壶')
  const lying = () => store.cart.countPieces(tea.id)
  await store.cart.add(tea, 5)
  kit.service.faults.add({ path: '/deziv/micro-store/cart/checkout', times: 1, refuse: { code: 400, message: '不行' } })
  await store.buyNow(tea, 2)
  // A new store, yet the 2 stranded pieces and the earlier quantity of 5 are still remembered, so
  // the pieces are not added a second time. The kept form must be confirmed, which the default
  // dialog would not do.
  const next = await visit({ askCheckout: async ({ options }) => fillIn(options.self) })
  await next.store.buyNow(tea, 2)
  expect([paid(), await lying()]).toEqual([[-24], 5])
})

test('loading the orders while the form is open again does not make a repeated purchase a new one', async () => {
  kit.service.faults.add({ path: PURCHASE, times: 2, loseAnswer: true })
  kit.service.faults.add({ path: '/deziv/micro-store/orders', times: 1, refuse: { code: 500 } })
  const { store, find } = await visit({
    async askCheckout({ options, filled }) {
      // The loaded list already contains the order of the lost payment. Settling it while the form
      // is open would turn the confirmation into a second purchase.
      if (filled) await store.orders.list.refresh()
      return filled ?? fillIn(options.self)
    },
  })
  await store.buyNow(find('姜茶一壶'))
  expect([paid(), told()]).toEqual([[-12], '购买成功，礼物已送达'])
})

test('an earlier purchase is found even if the orders are loaded twice at the same time', async () => {
  kit.service.faults.add({ path: PURCHASE, times: 2, loseAnswer: true })
  kit.service.faults.add({ path: '/deziv/micro-store/orders', times: 1, refuse: { code: 500 } })
  const { store, find, dialogs } = await visit({
    async askCheckout({ options: { self, friends }, filled }) {
      if (!filled) return fillIn(self)
      kit.service.faults.add({ path: '/deziv/micro-store/orders', times: 2, delay: 60 })
      // The look for the earlier order takes 60 ms, and the list starts loading after 30 ms, so
      // both are under way together. Whichever settles the payment, the purchase must still learn
      // of the order.
      setTimeout(() => void store.orders.list.refresh(), 30)
      return fillIn(self, { payer: friends[0], paymentMessage: '帮我买一下呗' })
    },
  })
  await store.buyNow(find('姜茶一壶'))
  expect([paid(), told()]).toEqual([[-12], '上次的「姜茶一壶」已经买下，这次没有再付款'])
  expect(dialogs.openChat).not.toHaveBeenCalled()
})

test('two products that are added to the cart quickly are both added, in this order', async () => {
  const { store, find } = await visit()
  const choose = (name: string) => store.perform({ action: 'addToCart', product: find(name), quantity: 1 })
  // Started together, so the second product must not overwrite or overtake the first.
  await Promise.all([choose('姜茶一壶'), choose('巷口热汤面')])
  expect(store.cart.lines.state.get().items).toMatchObject([{ name: '姜茶一壶' }, { name: '巷口热汤面' }])
})

test("a purchase can be started during another payment, whose order then doesn't open over the new form", async () => {
  const { store, dialogs, find } = await visit()
  kit.service.faults.add({ path: PURCHASE, times: 1, delay: 60 })
  const first = store.buyNow(find('姜茶一壶'))
  // Makes sure that the first payment is under way before the second purchase starts.
  await vi.waitFor(() => expect(asked('/purchase')).toHaveLength(1))
  await Promise.all([first, store.perform({ action: 'giftToAgent', product: find('巷口热汤面'), quantity: 1 })])
  expect(dialogs.askCheckout).toHaveBeenLastCalledWith(expect.objectContaining({ isGift: true }))
  // Only the order of the later purchase is shown, although both are paid.
  expect(vi.mocked(dialogs.showOrder).mock.calls).toMatchObject([[{ productName: '巷口热汤面' }]])
  expect(paid()).toHaveLength(2)
})
