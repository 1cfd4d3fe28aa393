import { beforeEach, expect, test, vi } from 'vitest'
import { prompts } from '@/core/prompts'
import { session } from '@/core/session'
import { runTestService } from '@/core/testKit'
import { energyOverview } from '@/shared/energy'
import { snackSlot } from '@/ui/feedback/slots'
import { monthShape, streakDays } from './checkInDays'
import { createEnergyCentre, energyCentreState } from './energyCentre'
import { pendingExchangeKey, pendingExchangeOf } from './pendingExchange'

const kit = runTestService({ phone: '13800000006' })
const purse = () => kit.service.state.people.get(kit.service.seen.at(-1)?.userId ?? '')?.purse
const exchanges = () =>
  kit.service.seen.filter(({ path }) => path === '/user/buyEnergy').map(({ query }) => query.requestId)
const told = () => snackSlot.get()?.text
beforeEach(async () => {
  snackSlot.clear()
  const kept = pendingExchangeOf(await session.readUserId())
  await kept.clear((await kept.read())?.requestId ?? '')
  await energyCentreState.refresh()
})

test('an exchange turns coins into energy, and two quick taps pay once', async () => {
  const before = purse()
  const [coins = 0, energy = 0] = [before?.copper, before?.energy]
  const results = [energyCentreState.exchangeCopperForEnergy(20), energyCentreState.exchangeCopperForEnergy(20)]
  expect(await Promise.all(results)).toEqual([true, false])
  expect([purse()?.copper, purse()?.energy]).toEqual([coins - 20, energy + 20])
  expect(energyOverview.state.get().value).toMatchObject({ accountBalance: coins - 20, energy: energy + 20 })
  expect(told()).toBe('兑换成功，+20 能量')
})

test('if a dialog asks for the phone number, no message is shown in addition', async () => {
  const ask = vi.spyOn(prompts, 'bindPhone').mockImplementation(() => {})
  const refuse = { code: 42830, message: '请先绑定手机号' }
  kit.service.faults.add({ path: '/user/*', refuse })
  await energyCentreState.checkInToday()
  await energyCentreState.exchangeCopperForEnergy(20)
  expect(ask).toHaveBeenCalledWith(refuse.message)
  expect(told()).toBeUndefined()
  ask.mockRestore()
})

test('an exchange whose answer is lost is recognized as done', async () => {
  const coins = purse()?.copper ?? 0
  kit.service.faults.add({ path: '/user/buyEnergy', times: 1, loseAnswer: true })
  expect(await energyCentreState.exchangeCopperForEnergy(coins)).toBe(true)
  expect(purse()?.copper).toBe(0)
  expect(energyCentreState.state.get().pending).toBeUndefined()
})

test('an exchange with an unknown outcome can only be repeated with the same amount, even after a restart', async () => {
  const coins = purse()?.copper ?? 0
  kit.service.faults.add({ path: '/user/buyEnergy', times: 1, loseAnswer: true })
  const noStatus = kit.service.faults.add({ path: '/user/buyEnergy/status', refuse: { code: 500 } })
  expect(await energyCentreState.exchangeCopperForEnergy(coins)).toBe(false)
  expect(told()).toContain('不会重复扣除')
  expect(await energyCentreState.exchangeCopperForEnergy(10)).toBe(false)
  expect(told()).toBe(`上一笔 ${coins} 铜币兑换结果尚未确认，请先按原数量重试`)

  // after a restart, the app finds the exchange on the device
  const next = createEnergyCentre()
  await next.refresh()
  expect(next.state.get().pending?.amount).toBe(coins)
  noStatus()
  // the coins are spent by now, but the same amount is still accepted
  expect(energyOverview.state.get().value?.accountBalance).toBe(0)
  expect(await next.exchangeCopperForEnergy(coins)).toBe(true)
  expect(new Set(exchanges())).toHaveProperty('size', 1)
  expect(purse()?.ledger('copper')).toHaveLength(1)
})

test('an exchange stays open if the service answers "too often" to its repetition, and is paid once', async () => {
  const coins = purse()?.copper ?? 0
  kit.service.faults.add({ path: '/user/buyEnergy', times: 1, loseAnswer: true })
  kit.service.faults.add({ path: '/user/buyEnergy/status', times: 2, refuse: { code: 500, status: 503 } })
  kit.service.faults.add({ path: '/user/buyEnergy', times: 1, refuse: { code: 429, status: 429 } })
  const ends = [await energyCentreState.exchangeCopperForEnergy(3), await energyCentreState.exchangeCopperForEnergy(3)]
  expect([...ends, await energyCentreState.exchangeCopperForEnergy(3)]).toEqual([false, false, true])
  expect(purse()?.copper).toBe(coins - 3)
  // an exchange that was never sent before is clearly refused by "too often"
  kit.service.faults.add({ path: '/user/buyEnergy', times: 1, refuse: { code: 429, status: 429 } })
  await energyCentreState.exchangeCopperForEnergy(4)
  expect(energyCentreState.state.get().pending).toBeUndefined()
})

test('refreshing the page reports that an exchange with an unknown outcome was carried out', async () => {
  kit.service.faults.add({ path: '/user/buyEnergy', times: 1, loseAnswer: true })
  kit.service.faults.add({ path: '/user/buyEnergy/status', times: 1, refuse: { code: 500, status: 503 } })
  expect(await energyCentreState.exchangeCopperForEnergy(3)).toBe(false)
  snackSlot.clear()
  await energyCentreState.refresh()
  expect(told()).toBe('上次兑换成功，+3 能量')
})

test('an exchange with an unknown outcome can be repeated in a second tab without paying twice', async () => {
  const coins = purse()?.copper ?? 0
  const second = createEnergyCentre()
  await second.refresh()
  kit.service.faults.add({ path: '/user/buyEnergy', times: 1, loseAnswer: true })
  const noStatus = kit.service.faults.add({ path: '/user/buyEnergy/status', refuse: { code: 500 } })
  expect(await energyCentreState.exchangeCopperForEnergy(3)).toBe(false)
  noStatus()
  expect(await second.exchangeCopperForEnergy(3)).toBe(true)
  expect(purse()?.copper).toBe(coins - 3)
  // the second tab has settled the exchange, so the same amount is a new one here
  expect(await energyCentreState.exchangeCopperForEnergy(3)).toBe(true)
  expect(purse()?.copper).toBe(coins - 6)
})

test('after a refusal another amount can be exchanged, and amounts out of range are not sent', async () => {
  kit.service.faults.add({ path: '/user/buyEnergy', times: 1, refuse: { code: 40203, message: '铜币不足' } })
  expect(await energyCentreState.exchangeCopperForEnergy(5)).toBe(false)
  expect(told()).toBe('铜币不足')
  expect(await energyCentreState.exchangeCopperForEnergy(6)).toBe(true)
  const coins = purse()?.copper
  const sent = exchanges().length
  for (const amount of [0, 100_000]) {
    await energyCentreState.exchangeCopperForEnergy(amount)
    expect(told()).toBe(`请输入 1 至 ${coins} 之间的数量`)
  }
  expect(exchanges()).toHaveLength(sent)
})

test("an open exchange is not shown to the next user and doesn't block their exchanges", async () => {
  kit.service.faults.add({ path: '/user/buyEnergy*', times: 2, refuse: { code: 500 } })
  await energyCentreState.exchangeCopperForEnergy(7)
  expect(energyCentreState.state.get().pending?.amount).toBe(7)
  await kit.signIn('13800000001')
  await energyCentreState.refresh()
  expect(energyCentreState.state.get().pending).toBeUndefined()
  expect(await energyCentreState.exchangeCopperForEnergy(8)).toBe(true)
  expect(pendingExchangeKey('12')).toBe('energy_exchange_pending_v1_MTI')
})

test('a check-in whose answer is lost is reported as done and rewarded once', async () => {
  const energy = purse()?.energy ?? 0
  kit.service.faults.add({ path: '/user/check-in', times: 1, loseAnswer: true })
  await Promise.all([energyCentreState.checkInToday(), energyCentreState.checkInToday()])
  expect(told()).toBe('签到成功，+40 能量')
  expect(purse()?.energy).toBe(energy + 40)
})

test.each([
  [3, false, 'done done done today later later later'],
  [3, true, 'done done done later later later later'],
  [7, true, 'done done done done done done done'],
  [7, false, 'today later later later later later later'],
  [0, false, 'today later later later later later later'],
])('the days of a streak of %i, checked in today: %s', (currentStreak, hasClaimedToday, states) => {
  const days = streakDays({ currentStreak, hasClaimedToday })
  expect(days.map(({ state }) => state).join(' ')).toBe(states)
})

test('the first day of a month is placed under its weekday', () => {
  expect([monthShape(2026, 3), monthShape(2027, 2)]).toEqual([
    { lead: 6, days: 31 },
    { lead: 0, days: 28 },
  ])
})
