/*
 * Tests transfers in both directions against a simulated service: receiving coins, filling in the
 * form, and refunds. The page is a stand-alone page life without any rendering, so results are
 * observed through the mocked `close` and the mocked toasts. Balances are read from the state of
 * the service, not from the wallet in the app, which shows whether coins really moved.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { apiPost } from '@/core/api'
import { asJsonObject } from '@/core/json'
import { createPageLife } from '@/core/router/pageLife'
import { runTestService } from '@/core/testKit'
import * as coinShortage from '@/shared/coinShortage'
import { microWallet } from '@/shared/microWallet'
import * as feedback from '@/ui/feedback'
import { fetchTransfer } from './api'
import { readTransfer, titleOf } from './transfer'
import { createTransferDetail } from './transferDetail'
import { createTransferForm } from './transferForm'

// Replaces only the toast and keeps the rest of the module.
vi.mock('@/ui/feedback', async (load) => ({ ...(await load<typeof feedback>()), showToast: vi.fn() }))

const app = runTestService()
const close = vi.fn()
/**
 * This page is always on top. `close` gets the page's id first and the result second, which is why
 * the tests look at `lastCall?.[1]`.
 */
const page = createPageLife('page', '/', { isTop: () => true, close, changed() {} })
// The page and its mocks are shared, so calls must be forgotten before the next test counts them.
afterEach(() => void vi.clearAllMocks())

const told = () => vi.mocked(feedback.showToast).mock.calls.map(([text]) => text)
const coins = () => app.service.state.people.get('20001')?.purse.virtual ?? 0
const friendOf = (name: string) =>
  app.service.state.phone.friendsOf('20001').find(({ agent }) => agent.name === name) ?? expect.unreachable()

/** Makes the last message a day older. */
function age(name: string) {
  const message = friendOf(name).messages.at(-1) ?? expect.unreachable()
  // A day has 86,400,000 ms. One more makes sure that a limit of 24 hours has passed.
  message.createdAt -= 86_400_001
}

/** The id of the transfer that 小满 has sent. */
const findGift = () => String(friendOf('小满').messages.at(-1)?.card?.transferId)

// A final status wins over `canReceive`, in lower case too. An empty `canReceive` gives way to
// `can_receive`, and an unreadable amount doesn't affect the title.
test.each([
  [{ status: 'accepted', canReceive: true }, '转账已被领取'],
  [{ status: 'EXPIRED' }, '转账已过期'],
  [{ can_receive: 1, from_type: 'agent' }, '收到一笔转账'],
  [{ canReceive: '', can_receive: '1' }, '收到一笔转账'],
  [{ fromType: 'user', toType: 'agent', amount: '12.5' }, '等待对方收款'],
  [{ amount: '很多' }, '等待领取'],
])('a transfer with the fields %o has the title %s', (fields, title) =>
  expect(titleOf(readTransfer(fields))).toBe(title),
)

test('coins are received once when the user taps twice and the answer is lost', async () => {
  const before = coins()
  const detail = createTransferDetail(page, findGift())
  // The service carries out the request, but its answer never arrives.
  app.service.faults.add({ path: '/deziv/chat/transfer/*', method: 'POST', times: 1, loseAnswer: true })
  await Promise.all([detail.receive(), detail.receive()])
  // The 18 coins arrive once, with one toast. The message is empty because it was part of the lost
  // answer.
  expect([coins() - before, told(), close.mock.lastCall?.[1]]).toEqual([
    18,
    ['已收款'],
    { changed: true, transfer_id: findGift(), message: {} },
  ])
})

test('after an unknown outcome, a second tap confirms that the coins were received, and tells the chat', async () => {
  const detail = createTransferDetail(page, findGift())
  const broken = { path: '/deziv/chat/transfer/*', times: 1 }
  app.service.faults.add({ ...broken, method: 'POST', loseAnswer: true })
  // The check of the transfer's state fails too, so the outcome stays unknown and the page must
  // not close. Both faults happen once, so the second tap gets through.
  app.service.faults.add({ ...broken, method: 'GET', refuse: { code: 502, status: 502 } })
  await detail.receive()
  expect([told(), close.mock.calls.length]).toEqual([['没有收到结果，请检查网络'], 0])
  await detail.receive()
  expect([told()[1], close.mock.lastCall?.[1]]).toMatchObject(['已收款', { changed: true }])
})

test('an expired transfer can no longer be received, and the page shows that it has expired', async () => {
  const id = findGift()
  const detail = createTransferDetail(page, id)
  // Load first and age afterwards, so that the page still believes that the coins can be received.
  await detail.transfer.refresh()
  expect(detail.transfer.state.get().value?.canReceive).toBe(true)
  age('小满')
  await detail.receive()
  // The new state may arrive after `receive` has finished, so this waits for it.
  await vi.waitFor(() => expect(detail.transfer.state.get().value?.status).toBe('EXPIRED'))
  expect([told(), close.mock.calls.length]).toEqual([['这笔转账已过期'], 0])
})

test('the form accepts only whole amounts up to the limit and the balance', async () => {
  const showShort = vi.spyOn(coinShortage, 'showCoinsShortDialog').mockResolvedValue(false)
  const form = createTransferForm(page, '10001')
  // The form can only name the missing coins if the balance is known.
  await microWallet.refresh()
  // The first four are no valid amounts, the fifth is above the limit, and the sixth is 30 above
  // the balance. Only the last one closes the page, with its spaces removed.
  for (const amount of ['', '0', '12.5', '-3', '1000001', String(coins() + 30), ' 12 ']) {
    form.amount.set(amount)
    await form.confirm()
  }
  expect(told()).toEqual([...Array(4).fill('请输入整数虚拟币金额'), '单次转账不能超过1000000虚拟币'])
  expect(showShort.mock.calls).toEqual([[`当前余额 ${coins()} 虚拟币，还差 30`]])
  expect(close.mock.calls).toEqual([['page', { model_id: '10001', amount: 12, remark: '' }]])
})

test("an outdated balance that can't be refreshed does not prevent a transfer", async () => {
  // By this balance, 12 coins would be 7 too many.
  microWallet.set({ coinBalance: 5, totalEarned: 5, totalSpent: 0 })
  const showShort = vi.spyOn(coinShortage, 'showCoinsShortDialog').mockResolvedValue(false)
  app.service.faults.add({ path: '/deziv/micro-store/wallet', times: 1, refuse: { code: 500, status: 500 } })
  const form = createTransferForm(page, '10001')
  // The refresh must have failed before confirming, or the test would not cover an outdated
  // balance.
  await vi.waitFor(() => expect(microWallet.state.get().error).toBeDefined())
  form.amount.set('12')
  await form.confirm()
  expect([showShort.mock.calls.length, close.mock.calls.length]).toEqual([0, 1])
})

test('the coins of a transfer that is returned or expires are refunded', async () => {
  const before = coins()
  const { agent, messages } = friendOf('沈砚')
  const send = (remark: string) => {
    // The remark is also the request id, so both transfers count as different requests.
    const body = { modelId: agent.id, requestId: remark, amount: 40, remark, microCurrencyVersion: 1 }
    return apiPost('/deziv/chat/transfer', { body })
  }
  // This remark makes the simulated service return the coins at once, so the balance is unchanged
  // afterwards. The next one leaves the transfer open, and 40 coins stay deducted until it
  // expires.
  await send('#退回')
  expect([coins(), asJsonObject(messages.at(-2)?.card)?.type]).toEqual([before, 'TRANSFER_RETURNED'])
  await send('#等待')
  expect(coins()).toBe(before - 40)
  age('沈砚')
  expect((await fetchTransfer(String(messages.at(-1)?.card?.transferId))).status).toBe('EXPIRED')
  expect(coins()).toBe(before)
})
