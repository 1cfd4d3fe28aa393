/*
 * Tests recharging from the chosen amount to the arrived coins against a test service that keeps
 * purses and records requests. Most tests make a visit, which is a fake page with its own recharge
 * holder, and then compare the service's data with what the user is told. The app state, the
 * stored preferences and the snackbar are shared by all tests, so they are reset between them. The
 * last tests check the payment results, amounts and channels without a page.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { tellAppState } from '@/core/appLife'
import { runTestService } from '@/core/testKit'
import { userPrefs } from '@/core/userPrefs'
import { createPayments, type PaymentKits } from '@/platform/payments'
import { devicePrefs } from '@/platform/prefs'
import { showRechargeClosedSheet } from '@/shared/recharge'
import { snackSlot } from '@/ui/feedback/slots'
import { applyFormatters } from '@/ui/form/formatters'
import { coinsFor, formatRechargePrice, MoneyFormatter, parseCustomAmount, rechargeTierType } from './amounts'
import { createRechargeOrder } from './api'
import { createOpenOrders } from './openOrders'
import { effectivePayChannel, readPayChannels, shouldShowChannelPicker } from './payChannels'
import { createRecharge } from './recharge'

// Only the sheet is replaced by a mock. The rest of the module stays real, so the status logic
// still runs.
vi.mock('@/shared/recharge', async (load) => ({ ...(await load<object>()), showRechargeClosedSheet: vi.fn() }))

const kit = runTestService()
/**
 * Read from the service's own data, so a wrong balance in the app can't hide a payment that was
 * booked twice or not at all.
 */
const coins = () => kit.service.state.people.get('20001')?.purse.copper ?? 0
const ordersSeen = () => kit.service.seen.filter(({ path }) => path === '/pay/getWxPay').map(({ body }) => body)
const told = () => snackSlot.get()?.text

/**
 * Close callbacks of the fake pages, collected so that they can be run after the test or in the
 * middle of one.
 */
const ends: (() => void)[] = []
afterEach(async () => {
  // One test hides the app. If it stayed hidden, no payment would be checked in the next test.
  tellAppState('resumed')
  // Taking the callbacks out of the list makes sure that none runs twice.
  for (const end of ends.splice(0)) end()
  // Order numbers left in storage would be restored and checked by the next createOpenOrders.
  for (const key of await devicePrefs.keys()) await devicePrefs.remove(key)
})

/**
 * Opens a fake recharge page where everything goes well: the browser opens, the payment is made
 * and each question is answered with yes. A test passes tools to replace just the part it is
 * about.
 */
function visit(tools: Partial<Parameters<typeof createRecharge>[1]> = {}) {
  // Setting alive to false also makes isCurrent false, which stands for a user who has left the
  // page.
  const page = { alive: true, isCurrent: () => page.alive, onClose: (end: () => void) => ends.push(end) as never }
  const opened: string[] = []
  const recharge = createRecharge(page, {
    /** The user pays as soon as the page is open. */
    openInBrowser: async (address) => void (await fetch(address, { method: 'POST' })),
    orders: createOpenOrders(async () => {}),
    // After a yes, the app goes to the exchange tab of the energy page, which tests look for in
    // `opened`.
    showArrival: async () => true,
    askToOpen: async () => true,
    open: (location) => opened.push(location),
    ...tools,
  })
  return { page, recharge, opened }
}
/** Answers the next order with this data. */
const orderFor = (data: object) =>
  kit.service.faults.add({ path: '/pay/getWxPay', times: 1, refuse: { code: 200, data } })

beforeEach(() => snackSlot.clear())

test('each payment adds its coins once, doubled when an amount is bought for the first time', async () => {
  const { recharge, opened } = visit()
  const before = coins()
  recharge.choosePreset(6)
  // Two starts at the same moment stand for a double tap. They must create one order, and 6 yuan
  // bring 600 coins, doubled to 1200.
  await Promise.all([recharge.startRecharge(), recharge.startRecharge()])
  expect([coins(), opened, ordersSeen().length]).toEqual([before + 1200, ['/energyPage?tab=exchange'], 1])
  // The reload of the balance isn't part of the promise of startRecharge, so the test has to wait
  // for it.
  await vi.waitFor(() => expect(recharge.balance.state.get().value?.balance).toBe(before + 1200))
  expect(recharge.balance.state.get().value?.doubledAmounts).toEqual(new Set([30, 100]))
  // The amount 6 has now been bought, so it only brings 600 more coins: 1200 + 600 = 1800.
  await recharge.startRecharge()
  expect(coins()).toBe(before + 1800)
})

test('a typed amount is sent with two decimals, and an empty field creates no order', async () => {
  const { recharge } = visit()
  recharge.typeAmount('0.5')
  await recharge.startRecharge()
  expect(ordersSeen()).toMatchObject([{ price: '0.50', type: 0 }])
  recharge.typeAmount('')
  await recharge.startRecharge()
  expect(ordersSeen()).toHaveLength(1)
})

test('an unconfirmed payment is checked 45 times, and then the balance is reloaded', async () => {
  const { recharge } = visit({ openInBrowser: async () => {} })
  // Three checks fail with an error. They count as "not paid yet" and use up attempts, so the
  // total is still 45.
  kit.service.faults.add({ path: '/pay/checkPay', times: 3, refuse: { code: 500 } })
  await recharge.startRecharge()
  expect(kit.service.seen.filter(({ path }) => path === '/pay/checkPay')).toHaveLength(45)
  expect(told()).toContain('暂时还没确认到账')
  await vi.waitFor(() => expect(recharge.balance.state.get().value?.balance).toBe(coins()))
  expect([recharge.state.get().creatingOrder, recharge.orders.get().isWaiting]).toEqual([false, false])
})

test.each([
  [{ order_number: ' ' }, '创建支付订单失败，请稍后重试'],
  [{ order_number: 'R1', url: 'javascript:alert(1)' }, '支付服务返回的链接无效，请稍后重试'],
  [{ order_number: 'R1', pay_type: 'ALIPAY_SDK' }, '支付宝订单创建失败，请稍后重试'],
  [{ order_number: 'R1', pay_type: 'WECHAT_SDK' }, '没有检测到微信，请先安装微信或换用支付宝'],
  [[], '支付服务未返回支付链接，请稍后重试'],
])('an order like %j is not paid, and the reason is "%s"', async (data, text) => {
  const { recharge } = visit()
  orderFor(data)
  await recharge.startRecharge()
  expect(told()).toBe(text)
  expect([recharge.state.get().creatingOrder, recharge.orders.get().numbers]).toEqual([false, []])
})

test('a blocked or cancelled payment shows a snackbar, and a closed payment service shows a sheet instead', async () => {
  const { recharge } = visit({ openInBrowser: () => Promise.reject(new Error('blocked')) })
  await recharge.startRecharge()
  expect(told()).toBe('无法打开支付页面，请稍后重试')
  const unsure = visit({ askToOpen: async () => false }).recharge
  await unsure.startRecharge()
  expect([told(), unsure.orders.get().numbers]).toEqual(['已取消支付', []])
  snackSlot.clear()
  // Has no `times`, unlike the other faults here, and its code makes the app show the sheet with
  // the service's own message.
  kit.service.faults.add({ path: '/pay/getWxPay', refuse: { code: 50302, message: '维护中' } })
  await recharge.startRecharge()
  expect(told()).toBeUndefined()
  expect(showRechargeClosedSheet).toHaveBeenCalledExactlyOnceWith('维护中')
})

test('if the user leaves during a payment, the coins still arrive and a message says so', async () => {
  const { page, recharge, opened } = visit({
    async openInBrowser(address) {
      // The user leaves before the payment is made, so its arrival may neither open a page nor be
      // lost.
      page.alive = false
      await fetch(address, { method: 'POST' })
    },
  })
  const before = coins()
  await recharge.startRecharge()
  // No amount was picked, so the 100 coins show that 1 yuan is chosen at the start and isn't
  // doubled.
  expect([coins() - before, opened, told()]).toEqual([100, [], '充值的铜币已到账'])
})

test("the payment page doesn't open if the user is on another page by then", async () => {
  const openInBrowser = vi.fn(async () => {})
  const { page, recharge } = visit({ openInBrowser })
  // The delay keeps the order request open until isCurrent has been changed below.
  kit.service.faults.add({ path: '/pay/getWxPay', times: 1, delay: 30 })
  const paying = recharge.startRecharge()
  page.isCurrent = () => false
  await paying
  expect([openInBrowser.mock.calls, recharge.orders.get().numbers, recharge.state.get().creatingOrder]).toEqual([
    [],
    [],
    false,
  ])
})

test('a slow payment is found when the user returns to the app, or after a restart', async () => {
  let address = ''
  const checks = () => kit.service.seen.filter(({ path }) => path === '/pay/checkPay').length
  const payLater = async (page: string) => {
    address = page
    // Hiding the app stops the checks before the first one. Waiting goes on, because no attempt
    // has been used.
    tellAppState('hidden')
  }
  const { recharge, opened, page } = visit({ openInBrowser: payLater })
  await recharge.startRecharge()
  expect([checks(), recharge.orders.get().isWaiting]).toEqual([0, true])
  await fetch(address, { method: 'POST' })
  tellAppState('resumed')
  await vi.waitFor(() => expect(opened).toEqual(['/energyPage?tab=exchange']))

  // the phone ends the app while the user pays in another one
  await recharge.startRecharge()
  page.alive = false
  await fetch(address, { method: 'POST' })
  for (const end of ends.splice(0)) end()
  tellAppState('resumed')
  // Creating the new visit also creates new open orders, which read the stored number. The payment
  // is found without starting another recharge.
  const next = visit()
  await vi.waitFor(() => expect(next.opened).toEqual(['/energyPage?tab=exchange']))
})

test('after a restart, an unconfirmed payment is checked again until its coins have arrived', async () => {
  const { orderNumber, url } = await createRechargeOrder(6, 'WECHAT')
  await fetch(url, { method: 'POST' })
  // Puts the paid order into storage as an earlier run of the app would have left it. The key must
  // be the one in openOrders.ts.
  await userPrefs().write('recharge_open_orders_v1', [orderNumber])
  // The first check is answered with "waiting". Restored orders get three checks, so the second
  // one finds the payment. No page is listening, so a snackbar tells the user.
  kit.service.faults.add({ path: '/pay/checkPay', times: 1, refuse: { code: 200, data: 'waiting' } })
  const orders = createOpenOrders(async () => {})
  await orders.ready()
  expect([orders.state.get().numbers, told()]).toEqual([[], '充值的铜币已到账'])
})

test("another payment can't be started until the user chooses to pay anew", async () => {
  // The pause never ends, so the checks stop after the first one and the order stays in the
  // waiting state. That is why the starts that create an order aren't awaited.
  const { recharge } = visit({ openInBrowser: async () => {}, orders: createOpenOrders(() => new Promise(() => {})) })
  void recharge.startRecharge()
  await vi.waitFor(() => expect(recharge.orders.get().isWaiting).toBe(true))
  await recharge.startRecharge()
  expect(ordersSeen()).toHaveLength(1)
  recharge.payAnew()
  void recharge.startRecharge()
  await vi.waitFor(() => expect(ordersSeen()).toHaveLength(2))
})

test('reads the results of the payment apps', async () => {
  const kits = (answers: Partial<PaymentKits>) =>
    createPayments({
      isWechatInstalled: async () => true,
      payWithWechat: async () => 0,
      payWithAlipay: async () => '',
      ...answers,
    })
  const order = { appId: 'a', partnerId: '', prepayId: '', packageValue: '', nonceStr: '', timeStamp: '', sign: '' }
  const wechat = [0, -2, -1].map((code) => kits({ payWithWechat: async () => code }).payWithWechat(order))
  expect(await Promise.all(wechat)).toEqual(['success', 'cancelled', 'failed'])
  const alipay = ['9000', '6001', '8000', '4000', ''].map((status) =>
    kits({ payWithAlipay: async () => status }).payWithAlipay('order'),
  )
  expect(await Promise.all(alipay)).toEqual(['success', 'cancelled', 'unknown', 'failed', 'unknown'])
})

test('checks typed amounts, formats prices, and calculates coins', () => {
  // Treats the text as if it were entered at once into an empty field, with the caret at its end.
  const type = (text: string) => applyFormatters('', { text, caret: text.length }, [new MoneyFormatter()]).text
  expect(['12.345', '1.2.3', '1234567890', 'a6', '0。5'].map(type)).toEqual(['12.34', '1.2', '123456789', '6', '0.5'])
  // Zero amounts match the pattern but still become undefined, so they can't be paid. A lone point
  // doesn't match, while "5." does, because a user may still be typing decimals.
  expect(['0', '0.00', '.', '', '0.01', '5.'].map(parseCustomAmount)).toEqual([
    undefined,
    undefined,
    undefined,
    undefined,
    0.01,
    5,
  ])
  // In floating point, 0.29 * 100 is slightly less than 29, so cutting off the decimals instead of
  // rounding would lose a coin.
  expect([coinsFor(0.29, false), coinsFor(6, true)]).toEqual([29, 1200])
  expect([6, 12.5].map(formatRechargePrice)).toEqual(['6', '12.50'])
  expect([1, 12, 100, 7, 0.5].map(rechargeTierType)).toEqual([1, 3, 5, 0, 0])
})

test('reads the payment channels, and offers a choice only if it is needed', () => {
  // Mixes the accepted forms: lower case is raised, the object is unwrapped, and the unknown code,
  // the repeated channel and null disappear.
  const channels = readPayChannels({ channels: ['wechat', { channel: 'ALIPAY' }, 'CARD', 'WECHAT', null] })
  expect(channels).toEqual(['WECHAT', 'ALIPAY'])
  expect([channels, ['ALIPAY'] as const, ['WECHAT'] as const, []].map(shouldShowChannelPicker)).toEqual([
    true,
    true,
    false,
    false,
  ])
  expect([effectivePayChannel(channels, 'ALIPAY'), effectivePayChannel(['WECHAT'], 'ALIPAY')]).toEqual([
    'ALIPAY',
    'WECHAT',
  ])
  expect(readPayChannels([])).toEqual([])
})
