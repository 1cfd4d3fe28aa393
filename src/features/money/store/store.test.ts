/*
 * Runs the store against a test service and compares three things after each purchase: the content
 * that the page would show, the text of the toast, and what the service has booked and received.
 * Most tests start with visit(), which creates and loads a store with dialogs that agree to a
 * purchase, and then add faults to the service to delay, refuse or lose an answer. Purchases in
 * progress are shared by all stores of a user, so some tests open a second store. The last tests
 * check the pure functions for records and texts without a store.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { tellAppState } from '@/core/appLife'
import type * as router from '@/core/router'
import { updateServerClock } from '@/core/signing'
import { runTestService } from '@/core/testKit'
import { toastSlot } from '@/ui/feedback/slots'
import { heatUntilLabel, loadHeatTargets } from './heatTargets'
import { localProductArt } from './ProductImage'
import {
  formatVoiceBalance,
  heatHours,
  isChatPassActive,
  isSoldOut,
  readStoreProduct,
  readStoreWallet,
  remainingPassText,
  type StoreProduct,
} from './records'
import {
  buildStoreCategories,
  cheapestVoiceMinuteRate,
  describeProduct,
  pickFeaturedProduct,
  savedCoins,
  sortProducts,
} from './shelf'
import { createStore, type StoreDialogs } from './store'

/**
 * Hoisted, because the mock below is set up before the imports are evaluated and needs this
 * object. Setting isThere to false has the effect of the user leaving the page.
 */
const user = vi.hoisted(() => ({ isThere: true }))
vi.mock('@/core/router', async (load) => ({
  ...(await load<typeof router>()),
  // The inner function reads the flag when it is called, so a test can change it while a purchase
  // is waiting.
  rememberUserPage: () => () => user.isThere,
}))

const kit = runTestService()
/**
 * The coins as the service has booked them. The store sees a change here only after it loads the
 * wallet again.
 */
const purse = () => kit.service.state.people.get('20001')?.purse
const bought = () => kit.service.seen.filter(({ path }) => path === '/store/purchase')
const told = () => toastSlot.get()?.text

/**
 * A test closes the page by setting alive to false. The page's onClose ignores its listeners, so
 * nothing that waits for the close is stopped by that.
 */
async function visit(dialogs: Partial<StoreDialogs> = {}) {
  const page = { alive: true, onClose: () => () => {} }
  const store = createStore(page, {
    chooseHeatTarget: async () => undefined,
    confirmPurchase: async () => true,
    showShortage: async () => false,
    openRecharge: async () => false,
    ...dialogs,
  })
  await store.load()
  // Both helpers read the current state at each call. A product found before a purchase is
  // therefore an old copy, and has to be found again to see its new stock.
  const content = () => store.content.state.get().value
  const find = (id: string) => content()?.products.find((product) => product.id === id) as StoreProduct
  return { page, store, content, find }
}

beforeEach(() => {
  user.isThere = true
  toastSlot.clear()
  // Adds to whatever the purse holds, which is why the tests read the balance first and compare
  // with that.
  purse()?.book('copper', 1000, '充值')
})

test('two taps buy a product once, and update the wallet', async () => {
  const { store, content, find } = await visit()
  const coins = content()?.wallet.coinBalance ?? 0
  const card = find('voice-30m')
  // The first call notes the product's id before it waits for anything, so the second one returns
  // without a dialog or a request.
  await Promise.all([store.purchaseStoreProduct(card), store.purchaseStoreProduct(card)])
  expect([bought().length, told()]).toEqual([1, '已到账 30 分钟语音时长'])
  expect(content()?.wallet).toMatchObject({ coinBalance: coins - 240, remainingVoiceSeconds: 600 + 1800 })
  await store.purchaseStoreProduct(card)
  // Once a purchase has been answered, buying the same product again is a new purchase and needs a
  // request id of its own. With the same id the service would take it for a repeat.
  expect(new Set(bought().map(({ body }) => (body as { requestId: string }).requestId)).size).toBe(2)
})

test('a purchase whose answer is lost is found in the wallet, and paid once', async () => {
  const { store, content, find } = await visit()
  const coins = purse()?.copper ?? 0
  // The service carries out the purchase, but its answer doesn't arrive. The store reloads the
  // wallet, finds that the balance has fallen by the price of 100, and sends the same request
  // again to get the answer.
  kit.service.faults.add({ path: '/store/purchase', times: 1, loseAnswer: true })
  await store.purchaseStoreProduct(find('voice-10m'))
  expect([content()?.wallet.coinBalance, told()]).toEqual([coins - 100, '已到账 10 分钟语音时长'])
  await store.purchaseStoreProduct(find('voice-10m'))
  expect(purse()?.copper).toBe(coins - 200)
})

test('a purchase with an unknown outcome can be repeated without paying twice', async () => {
  const { store, find } = await visit()
  const coins = purse()?.copper ?? 0
  kit.service.faults.add({ path: '/store/purchase', times: 1, loseAnswer: true })
  // The check of the wallet fails too, so the store can't tell whether the coins were spent and
  // must not claim either.
  kit.service.faults.add({ path: '/store/wallet', times: 1, refuse: { code: 500 } })
  await store.purchaseStoreProduct(find('voice-10m'))
  expect(told()).toBe('没有收到「10 分钟语音卡」的购买结果，再买一次不会重复扣费')
  const next = await visit()
  await next.store.purchaseStoreProduct(next.find('voice-10m'))
  // The unanswered purchase is still in the outbox, so the second visit sends it again under its
  // old id. If 1000 coins were there at first, this visit starts with 900. The answer also says
  // 900, which is more than 900 - 100, so the store knows that nothing was paid this time.
  expect([purse()?.copper, told()]).toEqual([coins - 100, '上次的「10 分钟语音卡」已经到账，这次没有再扣费'])
})

test.each([{}, { loseAnswer: true }])(
  "the next user isn't told about a purchase that is still running: %o",
  async (fault) => {
    const { page, store, find } = await visit()
    kit.service.faults.add({ path: '/store/purchase', times: 1, delay: 50, ...fault })
    const purchase = store.purchaseStoreProduct(find('voice-10m'))
    // The user may change only after the purchase has been marked as running. Otherwise the test
    // would end it before the request.
    await vi.waitFor(() => expect(store.buying.get().size).toBe(1))
    page.alive = false
    await kit.signIn('13800000002')
    await purchase
    expect([bought().length, told()]).toEqual([1, undefined])
  },
)

test('an open store reloads the balance when the user returns to the app', async () => {
  const { content } = await visit()
  const coins = purse()?.copper ?? 0
  // Booked only at the service, so the 50 coins can't show up without a reload.
  purse()?.book('copper', 50, '充值')
  tellAppState('hidden')
  tellAppState('resumed')
  await vi.waitFor(() => expect(content()?.wallet.coinBalance).toBe(coins + 50))
})

test('a product that was sold out elsewhere is shown so after the refusal', async () => {
  const { store, find } = await visit()
  const other = await visit()
  // The first store was loaded before this purchase and still believes that the product is in
  // stock.
  await other.store.purchaseStoreProduct(other.find('energy-500'))
  await store.purchaseStoreProduct(find('energy-500'))
  expect(told()).toBe('今日已售罄，明日再来')
  // The reload after a refusal isn't awaited by the purchase, so the new stock may come a little
  // later.
  await vi.waitFor(() => expect(isSoldOut(find('energy-500'))).toBe(true))
})

test("a chat pass can't be bought again until it has expired", async () => {
  const { store, content, find } = await visit()
  await store.purchaseStoreProduct(find('chat-pass-1d'))
  expect(told()).toContain('一日畅聊卡已生效，有效期至')
  expect(find('chat-pass-1d').remainingToday).toBe(19)
  await store.purchaseStoreProduct(find('chat-pass-1d'))
  // The store itself stops the second purchase, so the service has still seen only one request.
  expect([bought().length, told()]).toEqual([1, expect.stringContaining('到期后才可再次购买')])
  const wallet = content()?.wallet
  expect(wallet && isChatPassActive(wallet, Date.now() + 25 * 3_600_000)).toBe(false)
})

test('a chat pass is still in use if the clock of the phone is a day ahead', () => {
  const expiry = Date.now() - 3_600_000
  // Sets the server's time to 24 hours before the phone's. The pass ended an hour ago by the
  // phone, but has 23 hours left by the server.
  updateServerClock(new Date(expiry - 23 * 3_600_000).toUTCString())
  const wallet = readStoreWallet({ chat_pass_active: true, chat_pass_expires_at: new Date(expiry).toISOString() })
  expect(isChatPassActive(wallet)).toBe(true)
  // With both clocks equal the pass has expired. This also restores the clock for the tests that
  // follow.
  updateServerClock(new Date().toUTCString())
  expect(isChatPassActive(wallet)).toBe(false)
})

test('a lack of coins is not shown on another page', async () => {
  const showShortage = vi.fn(async () => false)
  const { store, find } = await visit({ showShortage })
  purse()?.book('copper', -(purse()?.copper ?? 0), '花完了')
  await store.load()
  const purchase = store.purchaseStoreProduct(find('voice-10m'))
  // The purchase has already remembered the page and is reloading the balance, as 100 coins are
  // missing. It asks whether the user is still there when that is done, and then gives up
  // silently.
  user.isThere = false
  await purchase
  expect([showShortage.mock.calls, told()]).toEqual([[], undefined])
})

test('a purchase without enough coins shows how many are missing, and a recharge updates the balance', async () => {
  const shortages: string[] = []
  const { store, content, find } = await visit({
    async showShortage(message) {
      shortages.push(message)
      purse()?.book('copper', 500, '充值')
      return true
    },
  })
  // The store isn't reloaded here, so it still counts on the old coins and sends the request. The
  // first message is thus the service's refusal.
  purse()?.book('copper', -(purse()?.copper ?? 0), '花完了')
  await store.purchaseStoreProduct(find('voice-10m'))
  expect(shortages).toEqual(['还差 100 铜币，请先充值'])
  await vi.waitFor(() => expect(content()?.wallet.coinBalance).toBe(500))
  // Leaves 50 of the 500 coins. This time the store knows the balance, works out 100 - 50 itself
  // and sends no request.
  purse()?.book('copper', -450, '花掉')
  await store.load()
  await store.purchaseStoreProduct(find('voice-10m'))
  expect([shortages[1], bought().length]).toEqual(['还差 50 铜币，充值后即可购买', 1])
})

test('a purchase is checked and confirmed with the current balance', async () => {
  const asked: number[] = []
  const { store, find } = await visit({
    async confirmPurchase(_product, coins) {
      asked.push(coins)
      return true
    },
  })
  const coins = purse()?.copper ?? 0
  purse()?.book('copper', -coins, '花完了')
  await store.load()
  // the coins of a recharge arrive after the store was loaded
  purse()?.book('copper', 600, '充值')
  await store.purchaseStoreProduct(find('voice-10m'))
  // The store had loaded a balance of 0. Because that is too little, it reloads before refusing,
  // and the dialog gets the 600 coins.
  expect([asked, bought().length]).toEqual([[600], 1])
})

test("a purchase can't be repeated after reopening the store while it is running, and its failure is shown", async () => {
  const { page, store, find } = await visit()
  const card = find('voice-10m')
  let answer = () => {}
  kit.service.faults.add({
    path: '/store/purchase',
    times: 1,
    until: new Promise<void>((done) => {
      answer = done
    }),
    refuse: { code: 40203, message: '铜币不足' },
  })
  const refused = store.purchaseStoreProduct(card)
  await vi.waitFor(() => expect(store.buying.get().has(card.id)).toBe(true))
  page.alive = false
  const next = await visit()
  // The new store has its own list of taps, but shares the running purchases with the closed one,
  // and so returns at once.
  await next.store.purchaseStoreProduct(card)
  answer()
  await refused
  expect([bought().length, told()]).toEqual([1, '「10 分钟语音卡」没有买成：铜币不足'])
})

test("a refresh that started before a purchase doesn't bring back the old balance", async () => {
  const { store, content, find } = await visit()
  const card = find('voice-10m')
  const coins = purse()?.copper ?? 0
  // this answer has the old balance and arrives late
  const old = { coinBalance: coins }
  // Not a real refusal: code 200 with data makes this a normal answer, 150 ms late.
  kit.service.faults.add({ path: '/store/wallet', times: 1, delay: 150, refuse: { code: 200, data: old } })
  const refresh = store.load()
  await store.purchaseStoreProduct(card)
  // Without waiting for the late answer, the test would pass before the old balance could do any
  // harm.
  await refresh
  expect(content()?.wallet.coinBalance).toBe(coins - 100)
})

test("a heat card can only be used for the user's public agents, and shows how long it lasts", async () => {
  const { agents, leftOut } = await loadHeatTargets()
  const [agent] = agents
  expect([agents.length > 0, leftOut > 0]).toEqual([true, true])
  const { store, find } = await visit({ chooseHeatTarget: async () => agent })
  await store.purchaseStoreProduct(find('heat-2h'))
  expect(told()).toBe(`「${agent?.agentName}」开始加热 2 小时，几分钟内就会出现在更多人的推荐里`)
  const end = (await loadHeatTargets()).heatedUntil.get(agent?.agentId ?? '')
  expect(end?.getTime()).toBeGreaterThan(Date.now())
  kit.service.faults.add({ path: '/model/getMyModel', refuse: { code: 500 } })
  await expect(loadHeatTargets()).rejects.toThrow()
  // Months count from 0, so 2 is March. A time on the same day is shown as today, others with
  // their date.
  const [march, today] = [new Date(2026, 2, 3, 18, 30), new Date(2026, 2, 4, 9, 5)]
  expect([heatUntilLabel(march, today), heatUntilLabel(today, today)]).toEqual(['3月3日 18:30', '今天 09:05'])
})

test('sorts and groups products, and formats savings, balances and remaining times', () => {
  // The fields below come in snake case and camel case, and numbers also as text, since the reader
  // has to accept them all.
  const product = (fields: object) => readStoreProduct({ id: 'x', name: 'x', ...fields })
  const small = product({ id: 'a10', product_type: 'VOICE_CARD', grant_seconds: 600, price_coins: 100 })
  const big = product({ id: 'a9', productType: 'VOICE_CARD', grantSeconds: '1800', priceCoins: 240 })
  // The small card costs 100 / 10 = 10 coins a minute. At that rate 30 minutes would be 300 coins,
  // and the big card costs 240.
  expect(savedCoins(big, cheapestVoiceMinuteRate([big, small]))).toBe(60)
  // The sort order is equal, so the ids decide. They are compared as text, where 'a10' comes
  // before 'a9'.
  expect(sortProducts([big, small]).map(({ id }) => id)).toEqual(['a10', 'a9'])
  const theme = product({ productType: 'THEME' })
  expect([pickFeaturedProduct([theme, big])?.id, pickFeaturedProduct([theme])?.id]).toEqual(['a9', 'x'])
  expect(buildStoreCategories([small, big, theme]).map(({ label }) => label)).toEqual(['全部', '语音通话', '个性装扮'])
  // A limit without a remaining number counts as sold out, whereas a limit of 0 means that there
  // is none.
  expect([isSoldOut(product({ dailyLimit: 3 })), isSoldOut(product({ dailyLimit: 0 }))]).toEqual([true, false])
  expect(heatHours(product({ grantSeconds: 5400 }))).toBe(2)
  expect(['#8016B8A6', 'no color', '#abc123'].map((accentColor) => product({ accentColor }).accentColor)).toEqual([
    '#16B8A6',
    '#16B8A6',
    '#abc123',
  ])
  expect(localProductArt(product({ id: 'v30m', productType: 'VOICE_CARD', grantSeconds: 1200 }))).toContain('30m')
  // Minutes don't turn into hours: 7507 seconds are 125 * 60 + 7. A negative balance is shown as
  // zero.
  expect([7507, -5].map(formatVoiceBalance)).toEqual(['125:07', '0:00'])
  // Started minutes count as whole ones, so 61 seconds give 2 minutes.
  expect([61, 3600, 86_400, 0.5].map((seconds) => remainingPassText(new Date(seconds * 1000), 0))).toEqual([
    '剩余 2 分钟',
    '剩余 1 小时 0 分钟',
    '剩余 1 天 0 小时',
    '即将到期',
  ])
  expect(isChatPassActive(readStoreWallet({ chat_pass_active: ' TRUE ' }))).toBe(true)
})

const pass = { productType: 'CHAT_PASS' }
const card = { productType: 'VOICE_CARD', grantSeconds: 1800, priceCoins: 240 }
// The last column is passInUse and may be left out. At the rate of 10 coins used below, 30 minutes
// are worth 300, so a price of 240 saves 60 and a price of 300 saves nothing.
test.each([
  [
    'a chat pass while another one is active',
    { ...pass, dailyLimit: 20, remainingToday: 3 },
    '剩余 2 分钟 · 到期后可购买',
    true,
  ],
  ['a chat pass with a daily limit', { ...pass, dailyLimit: 20, remainingToday: 3 }, '适用聊天模型 · 今日剩余 3'],
  ['a chat pass without a limit', pass, '适用聊天模型'],
  ['a voice card with a daily limit', { ...card, dailyLimit: 5, remainingToday: 2 }, '今日剩余 2/5'],
  ['a voice card that is sold out today', { ...card, dailyLimit: 5, remainingToday: 0 }, '今日已售罄'],
  ['a voice card that is cheaper per minute than others', card, '30 分钟 · 省 60 铜币'],
  ['a voice card without a discount', { ...card, priceCoins: 300 }, '30 分钟语音时长'],
])('describes %s', (_, fields, text, passInUse = false) => {
  const product = readStoreProduct({ id: 'x', ...fields })
  expect(describeProduct({ product, passInUse, passExpiry: new Date(61_000), now: 0, minuteRate: 10 })).toBe(text)
})
