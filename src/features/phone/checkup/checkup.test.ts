import { expect, test, vi } from 'vitest'
import { ApiException } from '@/core/api'
import { breakConnection, runFastClock, until } from '@/core/fastClock'
import { runTestService } from '@/core/testKit'
import { createCheckup } from './checkup'
import type { CheckupItem } from './records'

const tester = runTestService({ now: () => Date.now() })
runFastClock()

const AGENT = '10001'
const TASKS = '/deziv/check-in/tasks'

function openPage() {
  const closers: (() => void)[] = []
  const page = {
    alive: true,
    isCurrent: () => page.alive,
    onClose(listener: () => void) {
      closers.push(listener)
      return () => {}
    },
  }
  const close = () => {
    page.alive = false
    for (const one of closers) one()
  }
  return { checkup: createCheckup(page, AGENT), close }
}

/** The phone is handed over. */
async function openPhone() {
  const opened = openPage()
  const { checkup } = opened
  await checkup.refresh()
  await checkup.askForPhone()
  await until(checkup.state, ({ loading }) => !loading)
  const find = (type: string) => checkup.state.get().value?.items.find((item) => item.type === type) as CheckupItem
  return { ...opened, find }
}
const payments = () =>
  [...tester.service.state.people.values()]
    .find(({ phone }) => phone === '13800000001')
    ?.purse.ledger('energy')
    .filter(({ reason }) => reason.startsWith('查岗')) ?? []

test('a report is ordered, followed until it is written, and paid once', async () => {
  const { checkup, find } = await openPhone()
  expect((checkup.state.get().value?.unlock.openUntil ?? 0) - Date.now()).toBeGreaterThan(500_000)
  const before = checkup.state.get().value?.energy ?? 0
  expect(await checkup.check(find('NOTES'))).toMatchObject({ isPending: true })
  expect(checkup.state.get().value?.energy).toBe(before - 15)
  // one that is being written isn't ordered again
  await checkup.check(find('NOTES'))
  await until(checkup.state, () => find('NOTES').latestReportId !== '')
  expect(payments()).toHaveLength(1)
})

test('after a lost answer the catalogue tells that it was ordered; a repeat that got through nowhere is no second one', async () => {
  const { checkup, find } = await openPhone()
  tester.service.faults.add({ path: TASKS, times: 1, loseAnswer: true })
  expect(await checkup.check(find('NOTES'))).toMatchObject({ isPending: true })
  breakConnection(TASKS)
  await expect(checkup.check(find('ORDERS'))).rejects.toThrow()
  await checkup.check(find('ORDERS'))
  expect(payments()).toHaveLength(2)
})

test('a lost answer while nothing can be asked: the next tap finds the same report, the one after orders a new one', async () => {
  const { checkup, find } = await openPhone()
  tester.service.faults.add({ path: TASKS, times: 1, loseAnswer: true })
  tester.service.faults.add({ path: '/deziv/check-in/catalog', times: 1, refuse: { code: 500, message: '' } })
  await expect(checkup.check(find('MUSIC'))).rejects.toThrow()
  const found = await checkup.check(find('MUSIC'))
  expect([found?.latestReportId !== '', payments().length]).toEqual([true, 1])
  const again = await checkup.check(find('MUSIC'))
  expect([again?.latestReportId === found?.latestReportId, payments().length]).toEqual([false, 2])
})

test('a paid report stays known although the catalogue fails to load', async () => {
  const { checkup, find } = await openPhone()
  tester.service.faults.add({ path: '/deziv/check-in/catalog', refuse: { code: 500, message: '' } })
  await checkup.check(find('MUSIC'))
  await until(checkup.state, ({ loading }) => !loading)
  expect(find('MUSIC').latestReportId).not.toBe('')
})

test('a refusal is told; a phone that was taken back takes no energy', async () => {
  const { checkup, find } = await openPhone()
  vi.setSystemTime(Date.now() + 700_000)
  await expect(checkup.check(find('ORDERS'))).rejects.toThrow(ApiException)
  expect(payments()).toHaveLength(0)
})

test('whoever asks for the phone hears the answer, also when it gets lost', async () => {
  await tester.signIn('13800000002')
  const { checkup } = openPage()
  await checkup.refresh()
  tester.service.faults.add({ path: '/deziv/check-in/unlock', times: 1, loseAnswer: true })
  await checkup.askForPhone()
  const { unlock } = checkup.state.get().value ?? {}
  expect(unlock?.reply).not.toBe('')
  expect((unlock?.mayAskFrom ?? 0) - Date.now()).toBeGreaterThan(0)
  expect(unlock?.openUntil).toBe(0)
})
